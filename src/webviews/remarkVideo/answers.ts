import { commentsOver } from '@/backend/comments'
import { send } from '@/backend/send'
import { tablesOver } from '@/backend/tables'
import type { Remark } from '@/data/backend'
import { formatDateTime } from '@/data/dates'
import { storage } from '@/phone'

const { get, update } = tablesOver((path, method, data) => send(path, method, data, { timeout: 10_000 }))
const comments = commentsOver(update)

/** Where the film of a check-in is; nothing when it can't be read. */
export const filmOf = (answerId: string) =>
  get('musicTaskAnswer', answerId).then(
    ({ video }) => video.url,
    () => undefined,
  )

/** Rejects when it didn't arrive, or when nobody has said who writes it. */
export async function sendRemark(value: Remark, answerId: string) {
  const author = storage.get('USERINFO')
  if (!author) throw new Error('nobody is signed in')
  const from = { objectId: author.objectId, name: author.nickName }
  await comments.add({ type: 'hybrid-for-video', value, time: formatDateTime(new Date()), from }, answerId)
}
