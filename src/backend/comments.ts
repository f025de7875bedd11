import type { AnswerComment } from '@/data/backend'
import { deepClone } from '@/data/values'
import type { tablesOver } from './tables'

/**
 * Adds comments to check-ins. One whose answer was lost may be there all the same: the next one of its kind for that
 * check-in takes its place, until somebody has read it.
 */
export function commentsOver(update: ReturnType<typeof tablesOver>['update']) {
  const unanswered = new Map<string, AnswerComment>()
  const keyOf = (answerId: string, { type }: AnswerComment) => `${answerId} ${type}`
  const change = (answerId: string, __op: 'AddUnique' | 'Remove', comment: AnswerComment) =>
    update('musicTaskAnswer', answerId, { comment: { __op, objects: [comment] } })

  async function add(comment: AnswerComment, answerId: string) {
    const key = keyOf(answerId, comment)
    const lost = unanswered.get(key)
    if (lost) await change(answerId, 'Remove', lost)
    // whoever wrote it may change it until the next try
    unanswered.set(key, deepClone(comment))
    const answer = await change(answerId, 'AddUnique', comment)
    unanswered.delete(key)
    return answer
  }
  /** The comment exactly as it was read. */
  const remove = (comment: AnswerComment, answerId: string) => change(answerId, 'Remove', comment)

  function seen(answerId: string, comments: AnswerComment[] = []) {
    for (const comment of comments) {
      const key = keyOf(answerId, comment)
      if (unanswered.get(key)?.time === comment.time) unanswered.delete(key)
    }
  }

  return { add, remove, seen }
}
