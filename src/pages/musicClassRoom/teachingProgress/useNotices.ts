import type { Answer } from '@/data/backend'
import type { Row } from '@/data/rows'
import { dialogs } from '@/phone'
import { getNotice, getTeachingProgress, updateTeachingProgress } from '@/services/camps'
import { covered, dataOrSay, succeeded, useLoaded } from '@/ui'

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

  async function change({ objectId }: Notice, fields: Partial<Answer>, [wait, done, failed]: [string, string, string]) {
    if (!succeeded(await covered(() => updateTeachingProgress(objectId, fields), wait), failed)) return
    dialogs.toast(done)
    await getProgress()
  }
  async function editShow(notice: Notice) {
    const isTop = notice.isTopping === 'top'
    const row = await dialogs.actionSheet([isTop ? '取消置顶' : '置顶', '删除'])
    if (row === 1) return change(notice, { status: 'delete' }, ['删除中...', '删除完成', '删除失败'])
    if (row === 0)
      return isTop
        ? change(notice, { isTopping: '' }, ['取消中...', '完成', '未知错误'])
        : change(notice, { isTopping: 'top' }, ['置顶...', '完成', '未知错误'])
  }
  return { progressList, failed, load, editShow }
}
