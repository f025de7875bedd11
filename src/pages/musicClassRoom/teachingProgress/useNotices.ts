import { shallowRef } from 'vue'
import type { Answer } from '@/data/backend'
import type { Row } from '@/data/rows'
import { dialogs } from '@/phone'
import { getNotice, getPinnedNotices, getTeachingProgress, updateTeachingProgress } from '@/services/camps'
import { dataOrSay, useGrowing, useSaving } from '@/ui'

export type Notice = Row<'musicTaskAnswer', 'student'> & { author: string }

/** The notices of a camp. Who looks at them has seen them. */
export function useNotices(campId: () => Promise<string>) {
  /** They stand above the others, and come with the first of them. */
  const pinned = shallowRef<Notice[]>([])
  const notices = useGrowing(async (range) => {
    const camp = await campId()
    const [above, others] = await Promise.all([
      range.skip ? undefined : getPinnedNotices(camp),
      getTeachingProgress(camp, range),
    ])
    const found = dataOrSay(others, '查询失败')
    if (above) pinned.value = dataOrSay(above, '查询失败')
    return found
  })
  async function load() {
    await notices.load()
    // the red dot stays until they have come
    if (!notices.failed.value) await getNotice(await campId())
  }

  const changing = (fields: Partial<Answer>, busy: string, done: string, failed: string) =>
    useSaving({ write: (_draft, id: string) => updateTeachingProgress(id, fields), busy, done, failed })
  const pin = changing({ isTopping: 'top' }, '置顶...', '完成', '未知错误')
  const unpin = changing({ isTopping: '' }, '取消中...', '完成', '未知错误')
  const remove = changing({ status: 'delete' }, '删除中...', '删除完成', '删除失败')

  async function editShow({ objectId, isTopping }: Notice) {
    const [text, turn] = isTopping === 'top' ? (['取消置顶', unpin] as const) : (['置顶', pin] as const)
    const row = await dialogs.actionSheet([text, '删除'])
    if (row === null) return
    const isChanged = await (row ? remove : turn)(objectId)
    if (isChanged) await notices.load()
    return isChanged
  }
  return { pinned, notices, load, editShow }
}
