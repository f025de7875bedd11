import { errorJSON } from '@/data/values'
import { getLocalSummary, insertaSummaryBySummary, updateSummaryBySummary } from '@/practice'
import { findAll } from '../request'
import { keepLastSeen, lastSeen } from './lastSeen'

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
    let isComplete = true
    for (const [day, summary] of days) {
      const id = held.get(day)
      if (id?.includes('local')) continue
      const write = id === undefined ? insertaSummaryBySummary : updateSummaryBySummary
      await write(summary, true).catch((error) => {
        isComplete = false
        console.error('log data error', errorJSON(error))
      })
    }
    // a full phone refuses rows, and yet takes a note
    if (isComplete) await keepLastSeen('SummaryList', userId, last.updatedAt)
  } catch (error) {
    console.error('sync bmob summary to local error: ', errorJSON(error))
  }
}
