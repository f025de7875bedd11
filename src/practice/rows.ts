import type { Album, DaySummary, Given, MusicScore, Num, Run } from '@/data/backend'
import { executeAll, executeSql } from './database'
import { TABLES, TAKES } from './schema'

type Phase = `phase${1 | 2 | 3 | 4}Duration`
type Reserved = `phase${5 | 6 | 7 | 8 | 9}Duration` | `fieldRsvd${4 | 5 | 6 | 7 | 8 | 9}`
type Text<K extends string> = Record<K, string>
type RunUrl = 'pitchRecordUrl' | 'scoreRecordUrl' | 'playAudioUrl'

/** A run from the server once its phases have their plain names. */
export type PulledRun = Omit<Run, `bmob_${Phase}`> & Record<Phase, Num> & Omit<Given, 'createdAt'>
/** `TRAINLIST`. Until it is uploaded, a run's id is "local_" and the moment it was saved. */
export type TrainRow = PulledRun & Text<'pitchRecord' | 'scoreRecord' | 'playAudio' | Reserved>
/** What the upload of a run changes in its row. */
export type UploadedRun = Pick<TrainRow, 'objectId' | 'updatedAt' | RunUrl>
/** `STUDENTTRAINLIST` */
export type StudentTrainRow = Omit<TrainRow, 'id' | 'userId'> &
  Text<'musicScoreId' | 'teacherId' | 'studentId' | 'querytime'>

/** What a day's runs come to. */
export type DayTotals = Omit<DaySummary, 'querytime' | `fieldRsvd${2 | 3 | 4 | 5 | 6 | 7 | 8 | 9}`>
/** `SUMMARYLIST`. An id that begins with "local" marks changes that aren't uploaded yet. */
export type SummaryRow = Required<DaySummary> & Omit<Given, 'createdAt'>

/** `MUSICLIST` */
export type MusicRow = Required<Omit<MusicScore, 'realPersonImageList' | 'real_person_audio' | 'real_person_video'>> & {
  createDate: number
}
/** `ALBUMLIST` */
export type AlbumRow = Required<Omit<Album, 'albumMemo' | 'instrumentNameEn' | 'totalListJSON'>> & {
  createDate: number
}

interface Rows {
  TRAINLIST: TrainRow
  STUDENTTRAINLIST: StudentTrainRow
  SUMMARYLIST: SummaryRow
  MUSICLIST: MusicRow
  ALBUMLIST: AlbumRow
}

/** Every column gets a value, the empty text where the row has none; what the table doesn't know is left out. */
export function insertion<T extends keyof Rows>(table: T, row: Partial<Rows[T]>, insert = 'INSERT', held = '') {
  const columns = TABLES[table].filter((column) => column !== 'querytime')
  const fields = row as Record<string, string | number | undefined>
  return {
    sql: `${insert} INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')}) ${held}`,
    values: columns.map((column) => fields[column]),
  }
}

export function insertRow<T extends keyof Rows>(table: T, row: Partial<Rows[T]>) {
  const { sql, values } = insertion(table, row)
  return executeSql(sql, values)
}

const GIVE_TAKES = `ON CONFLICT (objectId) DO UPDATE SET ${TAKES} = excluded.${TAKES}, playAudioUrl = excluded.playAudioUrl
  WHERE ${TAKES} = ''`

/**
 * In one go. Runs that are held already stay as they are, but for those held in outline, which get their takes; broken ones
 * are left out.
 */
export const insertRuns = <T extends 'TRAINLIST' | 'STUDENTTRAINLIST'>(table: T, rows: Partial<Rows[T]>[]) =>
  executeAll(
    rows
      .map((row) => insertion(table, row, 'INSERT OR IGNORE', GIVE_TAKES))
      .filter(({ values }) => values.every((value) => Object(value) !== value)),
  )
