import type { DaySummary, Given } from '@/data/backend'
import { errorJSON } from '@/data/values'
import {
  CreateSummary,
  getLocalSummary,
  selectNotUploadSummary,
  updateSummaryAfterUpload,
  updateSummaryBySummary,
  type SummaryRow,
} from '@/practice'
import { create, find, update } from '../request'
import { pullRuns } from './pullRuns'

export async function uploadSummaries(userId: string) {
  try {
    await recount(userId)
  } catch (error) {
    // without the other phones' runs these totals would replace better ones
    return console.error('update summary item error: ', errorJSON(error))
  }
  for (const summary of await selectNotUploadSummary(userId)) await uploadSummary(summary)
}

/** A summary goes up whole, so it has to count what the user's other phones have sent of that day. */
async function recount(userId: string) {
  await pullRuns(userId)
  const counted = new Map((await getLocalSummary(userId)).map((summary) => [summary.summaryDate, summary.sumCount]))
  for (const day of await CreateSummary(userId)) {
    // fewer runs are no news: the oldest leave this phone
    if (Number(day.sumCount) > Number(counted.get(day.summaryDate) ?? Infinity)) await updateSummaryBySummary(day)
  }
}

async function uploadSummary({ objectId: localId, updatedAt: _local, ...summary }: SummaryRow) {
  const { userId, summaryDate } = summary
  try {
    const [known] = await find('SummaryList', { where: { userId, summaryDate }, order: '-updatedAt', limit: 1 })
    const uploaded = await put(summary, known)
    await updateSummaryAfterUpload({ ...summary, ...uploaded }, localId)
  } catch (error) {
    console.error(`sync summary [${summaryDate}], [${userId}]`)
    console.error('update summary item error: ', errorJSON(error))
  }
}

async function put(summary: DaySummary, known?: Given) {
  if (known) {
    const { updatedAt } = await update('SummaryList', known.objectId, summary)
    return { objectId: known.objectId, updatedAt }
  }
  const { objectId, createdAt } = await create('SummaryList', summary)
  return { objectId, updatedAt: createdAt }
}
