/*
 * Reads the film of a check-in and sends a teacher's remark on it as a comment. Both go through
 * the same tables, so the timeout set there covers their requests. Failed requests become plain
 * values here: undefined for the film, a result with a code for the remark.
 */
import { commentsOver } from '@/backend/comments'
import { send } from '@/backend/send'
import { tablesOver } from '@/backend/tables'
import type { Remark } from '@/data/backend'
import { calledAs } from '@/data/names'
import { FAILED, refusalOf, type ServiceResult } from '@/data/result'
import { errorJSON } from '@/data/values'
import { storage } from '@/phone'

const tables = tablesOver((path, method, data) => send(path, method, data, { timeout: 10_000 }))
const comments = commentsOver(tables)

/** Where the film of a check-in is; nothing when it can't be read. */
export const filmOf = (answerId: string) =>
  tables.get('musicTaskAnswer', answerId).then(
    ({ video }) => video.url,
    () => undefined,
  )

export async function sendRemark(value: Remark, answerId: string, draft: string): Promise<ServiceResult<unknown>> {
  const author = storage.get('USERINFO')
  // Checked first, so nothing is sent without an author.
  if (!author) return { code: '0001', info: 'nobody is signed in' }
  try {
    const from = { objectId: author.objectId, name: calledAs(author) }
    const data = await comments.add({ type: 'hybrid-for-video', value }, from, answerId, draft)
    return { code: '0000', info: '', data }
  } catch (error) {
    // The code of a refusal is passed on if the error carries one; otherwise it is FAILED.
    return { code: refusalOf(error) ?? FAILED, info: errorJSON(error) }
  }
}
