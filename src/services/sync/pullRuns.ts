import type { BackendDate } from '@/data/backend'
import { now } from '@/data/clock'
import { formatDateTime } from '@/data/dates'
import type { Row } from '@/data/rows'
import {
  deleteInvalidRecord,
  forgetTakesBefore,
  insertBmobTrainData,
  insertNewStudentTrains,
  OUTLINE,
  selectRunNames,
  TAKES,
  type PulledRun,
} from '@/practice'
import { findAll } from '../request'
import { keepLastSeen, lastSeen } from './lastSeen'
import { nameOf, runFromServer } from './serverRun'

/** The first of the months whose runs are on the phone with their takes: three before this one. */
export function firstWhole(today = now()) {
  return formatDateTime(new Date(today.getFullYear(), today.getMonth() - 3, 1))
}

const dateValue = (iso: string): BackendDate => ({ __type: 'Date', iso })
const sound = { $ne: 'Fail' }
const ofUser = (userId: string) => ({
  userId,
  pitchRecordUrl: sound,
  scoreRecordUrl: sound,
  playAudioUrl: sound,
})

export async function pullRuns(userId: string) {
  const start = firstWhole()
  await deleteInvalidRecord()

  const seen = await lastSeen('musicTrain', userId)
  // rows show seconds but have parts of them, so the last second may hold more than was seen
  const updatedAt = { $gte: dateValue(seen > start ? seen : start) }
  const found = await findAll('musicTrain', { where: { ...ofUser(userId), updatedAt }, order: 'updatedAt' })
  const last = found.at(-1)
  if (!last) return
  await store(found.map(runFromServer), userId)
  await keepLastSeen('musicTrain', [userId, last.updatedAt])
}

/**
 * Brings the older runs in outline, which is all that best scores and totals need; once a month, as those here become older.
 * The takes of a day that is opened later stay for the month.
 */
export async function pullOlderRuns(userId: string) {
  const start = firstWhole()
  const known = await lastSeen('olderRuns', userId)
  if (known >= start) return
  const updatedAt = { ...(known && { $gte: dateValue(known) }), $lt: dateValue(start) }
  const found = await findAll('musicTrain', { where: { ...ofUser(userId), updatedAt }, keys: OUTLINE })
  // an answer of somebody on the way has no rows either
  if (!found.length) return
  const runs = (found as Row<'musicTrain'>[]).map(runFromServer)
  await insertBmobTrainData(runs.map((run) => ({ ...run, [TAKES]: '' })))
  await forgetTakesBefore(start)
  await keepLastSeen('olderRuns', [userId, start])
}

/** Brings the runs of a day with their takes, for the signed-in user or for a student of theirs. Rejects without a line. */
export async function pullDay(day: string, userId: string, isStudent: boolean) {
  const trainStartDate = { $gte: `${day} 00:00:00`, $lte: `${day} 23:59:59` }
  const found = await findAll('musicTrain', { where: { ...ofUser(userId), trainStartDate }, order: 'updatedAt' })
  const runs = found.map(runFromServer)
  if (isStudent) await insertNewStudentTrains(runs)
  else await store(runs, userId)
}

/** Of a run that stands there twice the first comes; one that was sent from here is known by its name. */
async function store(runs: PulledRun[], userId: string) {
  const held = new Map((await selectRunNames(userId)).map((run) => [nameOf(run), run.objectId]))
  const isFirst = (run: PulledRun) => {
    const name = nameOf(run)
    if (!held.has(name)) held.set(name, run.objectId)
    return held.get(name) === run.objectId
  }
  await insertBmobTrainData(runs.filter(isFirst))
}
