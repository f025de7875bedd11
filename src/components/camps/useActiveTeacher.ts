import { onLoad } from '@/phone'
import { getCampRights } from '@/services/camps'
import { me } from '@/services/currentUser'
import { useTaskStore } from '@/store'
import { useWayOut } from '@/ui'
import { currentCamp } from './currentCamp'

/**
 * The teacher whose slots a page is about, handed over by the page before; opened by its address it takes the user's own
 * membership. Only the teacher and the camp's managers may go on.
 */
export function useActiveTeacher(begin: (member: ReturnType<typeof useTaskStore>['activeTeacherMember']) => unknown) {
  const tasks = useTaskStore()
  const giveUp = useWayOut()
  onLoad(async () => {
    if (!tasks.activeTeacherMember.objectId && me().isTeacher) {
      await currentCamp()
      tasks.setActiveTeacherMember({ ...tasks.campRelation })
    }
    const member = tasks.activeTeacherMember
    if (!member.objectId || !member.userInfo?.objectId) return giveUp('未找到对应的老师')
    const rights = await getCampRights(member.campInfo?.objectId ?? '').catch(() => undefined)
    if (member.userInfo.objectId !== me().objectId && !rights?.manages) return giveUp('没有权限')
    await begin(member)
  })
}
