import type { Relation } from '@/data/backend'
import { errorJSON } from '@/data/values'
import { dialogs } from '@/phone'
import { getCrntUserId } from '@/services/currentUser'
import * as teachRelaction from '@/services/relations'
import { useOnce } from '@/ui'
import type { Listed } from './people'

const failed = () => dialogs.modal({ title: '移除失败,请重试', content: '', showCancel: false })

/** Ends the relation with a student, or that with the teacher; `removed` runs once it has ended. */
export function useRemoval(removed: () => void) {
  const confirmed = async (title: string, { nickName }: Listed) =>
    (await dialogs.modal({ title, content: `你确定要移除${nickName}吗?` })) === 'confirm'

  async function end(relation: { objectId: string } | undefined, state: Relation['state']) {
    const isDone =
      relation &&
      (await teachRelaction.setStateByobjectIdAndState(relation.objectId, state).catch((error) => {
        console.error('relation: ', errorJSON(error))
      }))
    if (!isDone) return failed()
    dialogs.toast('移除成功')
    removed()
  }

  const removeStudent = useOnce(async (student: Listed) => {
    if (!(await confirmed('移除学生', student))) return
    const found = await teachRelaction
      .searchRelationListByStudentId(student.objectId, getCrntUserId())
      .catch((error) => console.error('relation: ', errorJSON(error)))
    if (found) await end(found.results[0], '2')
  })
  const removeTeacher = useOnce(async (teacher: Listed) => {
    if (!(await confirmed('移除', teacher))) return
    const { results } = await teachRelaction.searchTeacherListByStudentId(getCrntUserId())
    await end(results[0], '3')
  })
  return { removeStudent, removeTeacher }
}
