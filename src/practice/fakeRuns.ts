import { insertRow, type TrainRow } from './rows'

let count = 0

/** For tests: saves a run of u1 with four bars and one minute, on 2024-05-20 unless `at` has a day of its own. */
export function saveRun(at: string, run: Partial<TrainRow> = {}) {
  const trainStartDate = at.length === 8 ? `2024-05-20 ${at}` : at
  return insertRow('TRAINLIST', {
    objectId: `local_${++count}`,
    id: 'Flute-ZYYYXY-1-1',
    userId: 'u1',
    compositeScore: 60,
    fieldRsvd2: '音阶',
    trainStartDate,
    updatedAt: trainStartDate,
    startDateTime: trainStartDate,
    minutiaStartIndex: 1,
    minutiaEndIndex: 4,
    trainTimeBySec: 60,
    stayTimeBySec: 60,
    ...run,
  })
}
