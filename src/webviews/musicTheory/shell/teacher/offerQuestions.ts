import { generateQuestionUnstore } from '../../exercises/bank/bank'
import { router } from '../../router'
import type { TypeCode } from '../../shared/codes'
import { sayNoQuestions } from '../../shared/overLine'
import { reviewed } from '../../shared/store'

/** Opens new questions of a type, to choose one of them for the students. */
export function offerQuestions(type: TypeCode) {
  reviewed.paper = undefined
  return router.push({ name: 'createapaperList', query: { type, shareType: 'train' } })
}

/** Those that were offered last, or new ones. They are only looked at: the teacher's own paper in work stays. */
export async function areOffered(type: TypeCode): Promise<boolean> {
  try {
    if (!reviewed.paper) Object.assign(reviewed, { paper: await generateQuestionUnstore(15, { type }), index: 1 })
    return true
  } catch (error) {
    sayNoQuestions(error)
    await router.replace({ name: 'createtrain' })
    return false
  }
}
