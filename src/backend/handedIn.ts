import type { DailyAnswer, Paper } from '@/data/backend'
import { inTurn } from '@/data/inTurn'
import { isUnanswered } from '@/data/result'
import { errorJSON } from '@/data/values'
import { ownStore, storage } from '@/phone'
import type { tablesOver } from './tables'

/**
 * What somebody has handed in to the theory app: a paper, or the answer to a question of the day. `writer` is their profile,
 * if the app is around it.
 */
export type HandedIn = { draft: string; writer?: string } & ({ paper: Paper } | { answer: DailyAnswer })

/** All that the server doesn't have yet, whoever wrote it, the oldest first. */
export const waiting = (): HandedIn[] => JSON.parse(ownStore('theory').get('handedIn') ?? '[]')
const keep = (entries: HandedIn[]) => ownStore('theory').set('handedIn', JSON.stringify(entries))

/** `false`: there is no room for it. */
export const keepWaiting = (entry: HandedIn) => keep([...waiting(), entry])

/** The profile of whoever learns inside the app; nobody's in a browser of its own. */
export const learnerHere = () => storage.get('TOLV_USER_INFO')?.objectId || undefined
const isOurs = ({ writer }: HandedIn) => !writer || writer === learnerHere()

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

  /** The messenger that it was written under may lead to somebody else by now. */
  async function sendPaper(draft: string, paper: Paper, writer = '') {
    const [profile] = await find('appUserInfo', { where: { objectId: writer }, include: ['yueli'] })
    const { unionId, objectId } = profile?.yueli ?? {}
    // refused while its writer has no account yet: the app around makes it
    await save('yueliRecord', draft, { ...paper, unionId: unionId || objectId || paper.unionId })
  }

  const turn = inTurn()
  return () =>
    turn(async () => {
      for (const entry of waiting().filter(isOurs))
        try {
          await ('paper' in entry ? sendPaper(entry.draft, entry.paper, entry.writer) : sendAnswer(entry.answer))
          keep(waiting().filter(({ draft }) => draft !== entry.draft))
        } catch (failure) {
          console.error('still to be sent:', errorJSON(failure))
          // the others would meet the same dead line; what is refused waits for its writer to sign in again
          if (isUnanswered(failure)) return
        }
    })
}
