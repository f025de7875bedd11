import { formatDateTime } from '@/data/dates'
import type { Row } from '@/data/rows'
import { learnerHere } from '@/backend/handedIn'
import { waitingPapers } from '../../shared/handedIn'
import { find } from '../../shared/requests'
import { tran } from '../../shared/store'

const PAGE = 10

type Kept = Row<'yueliRecord'>
const timed = (row: Kept): Kept => ({ ...row, createdAt: row.handedIn ?? row.createdAt })

/** Those that aren't on the server yet. */
export const waitingRecords = (unionId: string): Kept[] =>
  waitingPapers().flatMap(({ draft, paper, writer }) =>
    (writer ? writer === learnerHere() : paper.unionId === unionId)
      ? timed({ ...paper, draft, objectId: draft, createdAt: '', updatedAt: '' })
      : [],
  )

/** Those that this device alone remembers: of whoever has no account, also after they have signed up. */
export const ownRecords = (unionId: string): Kept[] =>
  tran.paperList.flatMap(({ question, date, draft, writer }) => {
    if (unionId && (writer || !draft)) return []
    const at = formatDateTime(new Date(date))
    return { objectId: date, draft, unionId, questionList: JSON.stringify(question), createdAt: at, updatedAt: at }
  })

/** Ten of somebody's papers, the newest first. Pages count from 0. Never rejects. */
export async function getUserRecord(unionId: string, page: number): Promise<{ code: '000' | '0001'; data: Kept[] }> {
  try {
    const query = { where: { unionId }, skip: page * PAGE, limit: PAGE, order: '-createdAt' } as const
    return { code: '000', data: (await find('yueliRecord', query)).map(timed) }
  } catch (error) {
    console.error('records:', error)
    return { code: '0001', data: [] }
  }
}
