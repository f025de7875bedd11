import type { Answer } from '@/data/backend'
import type { Row } from '@/data/rows'
import { dialogs } from '@/phone'
import { getNotice, getTeachingProgress, updateTeachingProgress } from '@/services/camps'
import { covered, dataOrSay, useLoaded, useSaving } from '@/ui'

export type Notice = Row<'musicTaskAnswer', 'student'>

/** The pinned ones come first, the oldest of them on top. */
export const inOrder = (newestFirst: Notice[]) => [
  ...newestFirst.filter(({ isTopping }) => isTopping === 'top').reverse(),
  ...newestFirst.filter(({ isTopping }) => isTopping !== 'top'),
]

/** The notices of a camp. Who looks at them has seen them. */
export function useNotices(campId: () => Promise<string>) {
  const {
    content: progressList,
    failed,
    load: getProgress,
  } = useLoaded(async () => {
    const found = await covered(async () => getTeachingProgress(await campId()), '加载中...')
    return inOrder(dataOrSay(found, '查询失败'))
  })
  const load = () => Promise.all([getProgress(), campId().then(getNotice)])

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
    if (isChanged) await getProgress()
    return isChanged
  }
  return { progressList, failed, load, editShow }
}
