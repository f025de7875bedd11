import type { DailyAnswer, Paper } from '@/data/backend'
import { inTurn } from '@/data/inTurn'
import { errorJSON } from '@/data/values'
import { ownStore } from '@/phone'
import type { tablesOver } from './tables'

/** What somebody has handed in to the theory app: a paper, or the answer to a question of the day. */
export type HandedIn = { draft: string; paper: Paper } | { draft: string; answer: DailyAnswer }

/** All that the server doesn't have yet, whoever wrote it, the oldest first. */
export const waiting = (): HandedIn[] => JSON.parse(ownStore('theory').get('handedIn') ?? '[]')
const keep = (entries: HandedIn[]) => ownStore('theory').set('handedIn', JSON.stringify(entries))

/** `false`: there is no room for it. */
export const keepWaiting = (entry: HandedIn) => keep([...waiting(), entry])

/**
 * Sends what waits. The theory app does it, and the app around it, since people close the one and use the other: both
 * may send the same at once. Never rejects.
 */
export function sendingOver({
  find,
  createOnce,
  save,
  update,
}: Pick<ReturnType<typeof tablesOver>, 'find' | 'createOnce' | 'save' | 'update'>) {
  /** One row for each person: of later answers it only says that there were some. */
  async function sendAnswer(answer: DailyAnswer) {
    const { unionId, questionDate } = answer
    const [known] = await find('dayTrainAnswerList', { where: { unionId }, limit: 1 })
    if (!known) await createOnce('dayTrainAnswerList', answer, { unionId })
    else if (known.questionDate !== questionDate)
      await update('dayTrainAnswerList', known.objectId, { questionAnswer: false })
  }

  const turn = inTurn()
  return () =>
    turn(async () => {
      for (const entry of waiting())
        try {
          await ('paper' in entry ? save('yueliRecord', entry.draft, entry.paper) : sendAnswer(entry.answer))
          keep(waiting().filter(({ draft }) => draft !== entry.draft))
        } catch (failure) {
          console.error('still to be sent:', errorJSON(failure))
          // the others would meet the same dead line; what is refused waits for its writer to sign in again
          if (Object(failure).code === 999999) return
        }
    })
}
