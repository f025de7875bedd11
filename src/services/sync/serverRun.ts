import type { Run } from '@/data/backend'
import type { Row } from '@/data/rows'
import type { PulledRun, TrainRow } from '@/practice'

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

type Named = Pick<Run, 'userId' | 'id' | 'startDateTime' | 'trainStartDate'>

/** What tells a run from all others, before and after the server gives it an id. */
export const nameOf = ({ userId, id, startDateTime, trainStartDate }: Named): Named => ({
  userId,
  id,
  startDateTime,
  trainStartDate,
})
