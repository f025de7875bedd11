import { computed, ref } from 'vue'
import type { Remark } from '@/data/backend'
import { COMMENT_LIST } from '@/data/remarks'
import { toggled } from '@/data/values'

export type Entry = Remark['text'][number]

const newEntry = (time: number): Entry => ({
  time,
  result: COMMENT_LIST.map(({ type }) => ({ type, tags: [] })),
  customComment: '',
})

/** What is said at the pauses of a film, whose position `second` tells. */
export function useEntries(second: () => number) {
  const entries = ref<Entry[]>([])
  const current = ref<Entry>()
  /** Those that say something. */
  const listed = computed(() =>
    entries.value.filter(({ result, customComment }) => customComment || result.some(({ tags }) => tags.length)),
  )

  /** The entry at this second, which may be there already. */
  function open(): Entry {
    const time = Math.floor(second())
    const found = () => entries.value.find((entry) => entry.time === time)
    if (!found()) entries.value.push(newEntry(time))
    return (current.value = found()!)
  }
  function close() {
    current.value = undefined
  }
  function toggle(type: string, tag: string) {
    const group = (current.value ?? open()).result.find((one) => one.type === type)!
    group.tags = toggled(group.tags, tag)
  }
  const text = computed({
    get: () => current.value?.customComment ?? '',
    set: (words) => ((current.value ?? open()).customComment = words),
  })
  function remove({ time }: Entry) {
    entries.value = entries.value.filter((entry) => entry.time !== time)
    close()
  }
  return { listed, current, text, open, close, toggle, remove }
}
