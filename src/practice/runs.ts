import type { Run } from '@/data/backend'
import { files } from '@/phone'
import { executeAll, executeSql, selectSql, selectSurely } from './database'
import { insertRow, insertRuns, type PulledRun, type TrainRow, type UploadedRun } from './rows'
import { OPERATOR_HISTORY, SCORE_NAME, TAKES } from './schema'
import { takeFilesOf } from './takes'
import { IS_LOCAL, signedInId } from './fragments'

/** The operator history stays with the phone that wrote it. */
const pulled = (run: PulledRun) => ({ ...run, [OPERATOR_HISTORY]: '' })

/** Rejects when the run is held already. */
export const insertBmobTrainDataItem = (run: PulledRun) => insertRow('TRAINLIST', pulled(run))

/** What pieces, days and lists are counted from: all that the phone keeps of its older runs. */
export const OUTLINE: (keyof Run)[] = [
  'id',
  'userId',
  'trainStartDate',
  'startDateTime',
  'timeStamp',
  'compositeScore',
  'pitchScore',
  'tempoScore',
  'mistakeTempo',
  'mistakePitch',
  'mistakeDuration',
  'minutiaStartIndex',
  'minutiaEndIndex',
  'trainTimeBySec',
  'stayTimeBySec',
  'bmob_phase1Duration',
  'bmob_phase2Duration',
  'bmob_phase3Duration',
  'bmob_phase4Duration',
  SCORE_NAME,
]

/** Stores pulled runs, see `insertRuns`. */
export const insertBmobTrainData = (runs: PulledRun[]) => insertRuns('TRAINLIST', runs.map(pulled))

// two copies of one run get the same id from the server: one of them stays
export const updateObjectId = (localId: string, run: UploadedRun) =>
  executeSql(
    `UPDATE OR REPLACE TRAINLIST SET objectId = ?, pitchRecordUrl = ?, scoreRecordUrl = ?, playAudioUrl = ?, updatedAt = ?
     WHERE objectId = ?`,
    [run.objectId, run.pitchRecordUrl, run.scoreRecordUrl, run.playAudioUrl, run.updatedAt, localId],
  )

const UPLOADED = ['playAudioUrl', 'pitchRecordUrl', 'scoreRecordUrl', TAKES] as const

/** Changes a run and, where a teacher holds one, its copy. */
export async function updateRecordItem(objectId: string, column: (typeof UPLOADED)[number], value: string) {
  if (!UPLOADED.includes(column)) throw new Error(`no column of an upload: ${column}`)
  await executeAll(
    ['TRAINLIST', 'STUDENTTRAINLIST'].map((table) => ({
      sql: `UPDATE ${table} SET ${column} = ? WHERE objectId = ?`,
      values: [value, objectId],
    })),
  )
}

/** Runs of every user of the phone. */
export const selectNotUploadData = () =>
  selectSql<TrainRow>(`SELECT * FROM TRAINLIST WHERE ${IS_LOCAL} ORDER BY startDateTime DESC`)

export const RUN_NAME = [
  'userId',
  'id',
  'startDateTime',
  'trainStartDate',
  'trainTimeBySec',
  'playAudioUrl',
  OPERATOR_HISTORY,
] as const
/** What a run on this phone and its copy on the server have in common, and no other run has. */
export type RunName = Pick<TrainRow, (typeof RUN_NAME)[number]>

/** Of all the user's runs, sent or not. */
export const selectRunNames = (userId: string) =>
  selectSql<RunName & { objectId: string }>(`SELECT objectId, ${RUN_NAME.join(', ')} FROM TRAINLIST WHERE userId = ?`, [
    userId,
  ])

type StoredRun = Pick<
  TrainRow,
  'id' | 'startDateTime' | 'userId' | 'trainTimeBySec' | typeof OPERATOR_HISTORY | 'playAudio'
>

/**
 * The id of a run, if it was stored here already; rejects when that can't be found out. Another phone of the user may have
 * begun the same piece in the same second: its run came here without a history and without files.
 */
export async function storedRunId(run: StoredRun) {
  const [row] = await selectSurely<{ objectId: string }>(
    `SELECT objectId FROM TRAINLIST WHERE id = ? AND startDateTime = ? AND userId = ?
       AND trainTimeBySec = ? AND ${OPERATOR_HISTORY} = ? AND playAudio = ?`,
    [run.id, run.startDateTime, run.userId, run.trainTimeBySec, run[OPERATOR_HISTORY], run.playAudio],
  )
  return row?.objectId
}

export interface Range {
  max: string | null
  min: string | null
}

/** First and last change of the user's runs: `null` without runs, empty when they can't be read. */
export async function getTrainRangeByUserId(userId: string): Promise<Range> {
  const [range] = await selectSql<Range>(
    'SELECT MAX(updatedAt) AS max, MIN(updatedAt) AS min FROM TRAINLIST WHERE userId = ?',
    [userId],
  )
  return range ?? { max: '', min: '' }
}

export const selectMaxData = () =>
  selectSql<{ updatedAt: string | null }>('SELECT MAX(updatedAt) AS updatedAt FROM TRAINLIST WHERE userId = ?', [
    signedInId(),
  ])

export const deleteInvalidRecord = () =>
  executeSql("DELETE FROM TRAINLIST WHERE 'Fail' IN (pitchRecordUrl, scoreRecordUrl, playAudioUrl)")

/**
 * Leaves the outline of older runs, which costs next to no room: the server has their takes. Runs that still wait for their
 * upload exist nowhere else, so they stay as they are.
 */
export async function forgetTakesBefore(dateTime: string) {
  const old = `${TAKES} <> '' AND updatedAt < ? AND NOT ${IS_LOCAL}`
  const runs = await selectSql<TrainRow>(`SELECT playAudio, ${TAKES} FROM TRAINLIST WHERE ${old}`, [dateTime])
  // first: without its takes nobody finds a file again
  await Promise.all(runs.flatMap(takeFilesOf).map((path) => files.remove(path).catch(console.warn)))
  const emptied = [TAKES, OPERATOR_HISTORY, 'pitchRecord', 'scoreRecord', 'playAudio'].map((column) => `${column} = ''`)
  await executeSql(`UPDATE TRAINLIST SET ${emptied.join(', ')} WHERE ${old}`, [dateTime])
}
