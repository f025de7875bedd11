import type { Row } from '@/data/rows'
import { errorJSON } from '@/data/values'
import { worked } from '@/data/worked'
import { getLocalSummary, storeServerSummaries } from '@/practice'
import { findAll } from '../request'
import { keepLastSeen, lastSeen } from './lastSeen'

const dayOf = ({ userId, summaryDate }: Pick<Row<'SummaryList'>, 'userId' | 'summaryDate'>) => userId + summaryDate

/** Answers whose days aren't all here now. */
async function store(days: Row<'SummaryList'>[], held: Map<string, string>) {
  const write = (some: typeof days) =>
    worked(
      storeServerSummaries(
        some.filter((day) => !held.has(dayOf(day))),
        some.filter((day) => held.has(dayOf(day))),
      ),
    )
  const refused = new Set<string>()
  if (await write(days)) return refused
  // a broken one shall not keep the others away
  for (const day of days) if (!(await write([day]))) refused.add(day.userId)
  return refused
}

/**
 * Takes what users' days have become since `seenSummaries`, the last change last. A day with changes that haven't gone up
 * yet keeps them.
 */
export async function keepSummaries(found: Row<'SummaryList'>[]) {
  if (!found.length) return
  const seen = new Map(found.map(({ userId, updatedAt }) => [userId, updatedAt]))
  const stored = (await Promise.all([...seen.keys()].map(getLocalSummary))).flat()
  const held = new Map(stored.map((summary) => [dayOf(summary), summary.objectId]))
  // of two summaries of one day the later change counts
  const days = new Map(found.map((summary) => [dayOf(summary), summary]))
  const changed = [...days].filter(([day]) => !held.get(day)?.includes('local')).map(([, summary]) => summary)
  const refused = await store(changed, held)
  // a full phone refuses rows, and yet takes a note
  await keepLastSeen('SummaryList', ...[...seen].filter(([userId]) => !refused.has(userId)))
}

export const seenSummaries = (userId: string) => lastSeen('SummaryList', userId)

/** Answers whether they could be read. */
export async function pullSummaries(userId: string): Promise<boolean> {
  try {
    const seen = await seenSummaries(userId)
    const where = { userId, ...(seen && { updatedAt: { $gte: { __type: 'Date', iso: seen } as const } }) }
    await keepSummaries(await findAll('SummaryList', { where, order: 'updatedAt' }))
    return true
  } catch (error) {
    console.error('sync bmob summary to local error: ', errorJSON(error))
    return false
  }
}
