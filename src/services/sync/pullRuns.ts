import type { BackendDate } from '@/data/backend'
import { formatDateTime } from '@/data/dates'
import {
  deleteInvalidRecord,
  deleteTrainRecordBefore,
  heldSince,
  insertBmobTrainData,
  selectNotUploadData,
  updateObjectId,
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
  console.log('range: ', JSON.stringify({ start, end, since, seen }))
  const found = await findAll('musicTrain', {
    where: {
      ...{ userId, pitchRecordUrl: sound, scoreRecordUrl: sound, playAudioUrl: sound },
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
  await store(found.map(runFromServer))
  await keepLastSeen('musicTrain', userId, last.updatedAt)
}

/** Runs that are held already stay as they are. */
async function store(runs: PulledRun[]) {
  const keyOf = (run: PulledRun) => JSON.stringify(nameOf(run))
  const waiting = new Map((await selectNotUploadData()).map((run) => [keyOf(run), run.objectId]))

  // sent from here, but cut off before the answer was written down
  const own = runs.filter((run) => waiting.has(keyOf(run)))
  for (const run of own) await updateObjectId(waiting.get(keyOf(run))!, run)

  await insertBmobTrainData(runs.filter((run) => !waiting.has(keyOf(run))))
}
