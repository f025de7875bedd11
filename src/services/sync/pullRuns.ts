import type { BackendDate } from '@/data/backend'
import { formatDateTime } from '@/data/dates'
import {
  deleteInvalidRecord,
  deleteTrainRecordBefore,
  heldSince,
  insertBmobTrainData,
  selectRunNames,
  type PulledRun,
} from '@/practice'
import { findAll } from '../request'
import { keepLastSeen, lastSeen } from './lastSeen'
import { nameOf, runFromServer } from './serverRun'

/** This month and the three before it. */
export function syncWindow(today = new Date()) {
  const firstOf = (months: number) => formatDateTime(new Date(today.getFullYear(), today.getMonth() + months, 1))
  return { start: firstOf(-3), end: firstOf(1) }
}

const dateValue = (iso: string): BackendDate => ({ __type: 'Date', iso })
const sound = { $ne: 'Fail' }

export async function pullRuns(userId: string) {
  const { start, end } = syncWindow()
  await deleteInvalidRecord()
  await deleteTrainRecordBefore(start)

  const since = await heldSince(userId)
  const seen = since && (await lastSeen('musicTrain', userId))
  const found = await findAll('musicTrain', {
    where: {
      userId,
      pitchRecordUrl: sound,
      scoreRecordUrl: sound,
      playAudioUrl: sound,
      updatedAt: { $gte: dateValue(start), $lt: dateValue(end) },
      ...(seen && {
        $or: [
          // a clock that was ahead for a while has taken them away
          { updatedAt: { $lt: dateValue(since) } },
          // rows show seconds but have parts of them, so the last second may hold more than was seen
          { updatedAt: { $gte: dateValue(seen) } },
        ],
      }),
    },
    order: 'updatedAt',
  })
  const last = found.at(-1)
  if (!last) return
  await store(found.map(runFromServer), userId)
  await keepLastSeen('musicTrain', userId, last.updatedAt)
}

/** Runs that are held already stay as they are, sent from here or not; of one that stands there twice the first comes. */
async function store(runs: PulledRun[], userId: string) {
  const held = new Set((await selectRunNames(userId)).map(nameOf))
  const isNew = (run: PulledRun) => !held.has(nameOf(run)) && held.add(nameOf(run))
  await insertBmobTrainData(runs.filter(isNew))
}
