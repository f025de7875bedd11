import type { Row } from '@/data/rows'
import { errorJSON } from '@/data/values'
import { getLocalSummary, storeServerSummaries } from '@/practice'
import { findAll } from '../request'
import { keepLastSeen, lastSeen } from './lastSeen'

/** Answers whether all of them are here now. */
async function store(days: Row<'SummaryList'>[], held: Map<string, string>) {
  const write = (some: typeof days) =>
    storeServerSummaries(
      some.filter(({ summaryDate }) => !held.has(summaryDate)),
      some.filter(({ summaryDate }) => held.has(summaryDate)),
    ).then(
      () => true,
      () => false,
    )
  if (await write(days)) return true
  // a broken one shall not keep the others away
  for (const day of days) await write([day])
  return false
}

/** A day with changes that haven't gone up yet keeps them. */
export async function pullSummaries(userId: string) {
  console.log('将bmob摘要数据同步至用户本地数据库')
  try {
    const seen = await lastSeen('SummaryList', userId)
    const found = await findAll('SummaryList', {
      where: { userId, ...(seen && { updatedAt: { $gte: { __type: 'Date', iso: seen } } }) },
      order: '-updatedAt',
    })
    const [last] = found
    if (!last) return

    const held = new Map((await getLocalSummary(userId)).map((summary) => [summary.summaryDate, summary.objectId]))
    // of two summaries of one day the later change counts
    const days = new Map(found.reverse().map((summary) => [summary.summaryDate, summary]))
    const changed = [...days.values()].filter(({ summaryDate }) => !held.get(summaryDate)?.includes('local'))
    const isComplete = await store(changed, held)
    // a full phone refuses rows, and yet takes a note
    if (isComplete) await keepLastSeen('SummaryList', userId, last.updatedAt)
  } catch (error) {
    console.error('sync bmob summary to local error: ', errorJSON(error))
  }
}
