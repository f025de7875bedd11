import type { Row } from '@/data/rows'
import { errorJSON } from '@/data/values'
import { worked } from '@/data/worked'
import { getLocalSummary, storeServerSummaries } from '@/practice'
import { findAll } from '../request'
import { keepLastSeen, lastSeen } from './lastSeen'

/** Answers whether all of them are here now. */
async function store(days: Row<'SummaryList'>[], held: Map<string, string>) {
  const write = (some: typeof days) =>
    worked(
      storeServerSummaries(
        some.filter(({ summaryDate }) => !held.has(summaryDate)),
        some.filter(({ summaryDate }) => held.has(summaryDate)),
      ),
    )
  if (await write(days)) return true
  // a broken one shall not keep the others away
  for (const day of days) await write([day])
  return false
}

/**
 * Takes what a user's days have become since `seenSummaries`, the last change last. A day with changes that haven't gone up
 * yet keeps them.
 */
export async function keepSummaries(userId: string, found: Row<'SummaryList'>[]) {
  const last = found.at(-1)
  if (!last) return
  const held = new Map((await getLocalSummary(userId)).map((summary) => [summary.summaryDate, summary.objectId]))
  // of two summaries of one day the later change counts
  const days = new Map(found.map((summary) => [summary.summaryDate, summary]))
  const changed = [...days.values()].filter(({ summaryDate }) => !held.get(summaryDate)?.includes('local'))
  // a full phone refuses rows, and yet takes a note
  if (await store(changed, held)) await keepLastSeen('SummaryList', userId, last.updatedAt)
}

export const seenSummaries = (userId: string) => lastSeen('SummaryList', userId)

/** Answers whether they could be read. */
export async function pullSummaries(userId: string): Promise<boolean> {
  try {
    const seen = await seenSummaries(userId)
    const where = { userId, ...(seen && { updatedAt: { $gte: { __type: 'Date', iso: seen } as const } }) }
    await keepSummaries(userId, await findAll('SummaryList', { where, order: 'updatedAt' }))
    return true
  } catch (error) {
    console.error('sync bmob summary to local error: ', errorJSON(error))
    return false
  }
}
