import type { Run } from '@/data/backend'
import type { Row } from '@/data/rows'
import { RUN_NAME, type PulledRun, type RunName, type TrainRow } from '@/practice'
import { containing, type Where } from '../request'

/** The server has a "bmob_" before these names. */
export const BMOB_CONVERT_COLUMN = ['phase1Duration', 'phase2Duration', 'phase3Duration', 'phase4Duration'] as const

/** A run of the server as the phone keeps it. */
export function runFromServer(run: Row<'musicTrain'>): PulledRun {
  const phases = BMOB_CONVERT_COLUMN.map((column) => [column, run[`bmob_${column}`]] as const)
  const plain = Object.fromEntries(phases.filter(([, seconds]) => typeof seconds === 'number'))
  return { ...run, ...(plain as Pick<PulledRun, (typeof BMOB_CONVERT_COLUMN)[number]>) }
}

const STAYS_HERE = /^(objectId|updatedAt|playAudio|pitchRecord|scoreRecord|phase[5-9]Duration|fieldRsvd[4-9])$/

export const runForServer = (run: TrainRow) =>
  Object.fromEntries(
    Object.entries(run)
      .filter(([column]) => !STAYS_HERE.test(column))
      .map(([column, value]) => [column.startsWith('phase') ? `bmob_${column}` : column, value]),
  ) as unknown as Run

/**
 * What tells a run from all others, before and after the server gives it an id. Phones of one account may begin and end
 * the same piece in the same second; their operator histories, in milliseconds, still differ.
 */
export const nameOf = (run: RunName) => JSON.stringify(RUN_NAME.map((column) => run[column]))

/** The same as a condition. An address has no room for the history of a long visit. */
export const sameRun = ({ fieldRsvd1, ...run }: RunName): Where<'musicTrain'> => ({
  userId: run.userId,
  id: run.id,
  startDateTime: run.startDateTime,
  trainStartDate: run.trainStartDate,
  trainTimeBySec: run.trainTimeBySec,
  playAudioUrl: run.playAudioUrl,
  ...(fieldRsvd1 && { fieldRsvd1: containing(fieldRsvd1.slice(0, 200)) }),
})
