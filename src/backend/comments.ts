import type { AnswerComment } from '@/data/backend'
import { deepClone } from '@/data/values'
import type { tablesOver } from './tables'

/**
 * Adds comments to check-ins. One whose answer was lost may be there all the same: the next one for that check-in, be it
 * another try or something else, takes its place.
 */
export function commentsOver(update: ReturnType<typeof tablesOver>['update']) {
  const unanswered = new Map<string, AnswerComment>()
  const change = (answerId: string, __op: 'AddUnique' | 'Remove', comment: AnswerComment) =>
    update('musicTaskAnswer', answerId, { comment: { __op, objects: [comment] } })

  async function add(comment: AnswerComment, answerId: string) {
    const lost = unanswered.get(answerId)
    if (lost) await change(answerId, 'Remove', lost)
    // whoever wrote it may change it until the next try
    unanswered.set(answerId, deepClone(comment))
    const answer = await change(answerId, 'AddUnique', comment)
    unanswered.delete(answerId)
    return answer
  }
  /** The comment exactly as it was read. */
  const remove = (comment: AnswerComment, answerId: string) => change(answerId, 'Remove', comment)

  return { add, remove }
}
