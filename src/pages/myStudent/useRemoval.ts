import { me } from '@/services/currentUser'
import { endRelation } from '@/services/relations'
import { takeBack } from '@/ui'
import type { Listed } from './people'

/** Ends the relation with the student, or the teacher, who is shown; `removed` runs once it has ended. */
export function useRemoval(removed: () => void) {
  async function remove(title: string, { nickName }: Listed, run: () => ReturnType<typeof endRelation>) {
    const question = `你确定要移除${nickName}吗?`
    const isGone = await takeBack({ title, question, run, done: '移除成功', failed: '移除失败,请重试' })
    if (isGone) removed()
    return isGone
  }
  const own = () => me().objectId
  return {
    removeStudent: (student: Listed) =>
      remove('移除学生', student, () => endRelation({ student: student.objectId, teacher: own() }, '2')),
    removeTeacher: (teacher: Listed) =>
      remove('移除', teacher, () => endRelation({ student: own(), teacher: teacher.objectId }, '3')),
  }
}
