import { askToGoOn, placeOfWork } from '../../exercises/startPaper'
import { router } from '../../router'
import { tran } from '../../shared/store'

/** There is a paper in work: it goes on, or it is forgotten. */
export async function offerToGoOn() {
  const answer = await askToGoOn()
  if (answer === 'confirm') void router.push(placeOfWork())
  else if (answer === 'cancel') tran.clearQuestionStorage()
}
