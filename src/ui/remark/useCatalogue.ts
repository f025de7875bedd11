import { reactive } from 'vue'
import { COMMENT_LIST } from '@/data/remarks'
import { dialogs } from '@/phone'

/** What there is to choose from. Changes last as long as the document: in the app until its next start. */
export function useCatalogue() {
  const catalogue = reactive(COMMENT_LIST)
  const tagsOf = (type: string) => catalogue.find((group) => group.type === type)!

  function add(type: string, tag: string) {
    const { tags } = tagsOf(type)
    if (!tags.includes(tag)) tags.push(tag)
  }
  async function remove(type: string, tag: string) {
    const answer = await dialogs.modal({ title: '提示', content: '是否删除该标签' })
    const group = tagsOf(type)
    if (answer === 'confirm') group.tags = group.tags.filter((one) => one !== tag)
  }
  return { catalogue, add, remove }
}
