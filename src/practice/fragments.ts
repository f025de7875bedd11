import { storage } from '@/phone'
import { SCORE_NAME, TAKES } from './schema'

/** Id of the signed-in profile, for native pages and web views alike. */
export const signedInId = (): string | undefined => storage.get('TOLV_USER_INFO')?.objectId || undefined

/** What the ids of scores begin with at the chosen level, as a pattern for LIKE. */
export function chosenLevel() {
  const { instrumentName, typeName, levelIndex } = storage.get('trainIndex') ?? {}
  return instrumentName ? levelPattern(instrumentName, typeName || '%', Number(levelIndex) + 1) : '%'
}

/** Ends behind the level's dash: level 1 isn't level 10. */
export const levelPattern = (instrument: string, type: string, level: number | string) =>
  `${instrument}-${type}-${level}-%`

/** A run that the server doesn't have yet. "_" would stand for any character in LIKE. */
export const IS_LOCAL = "substr(objectId, 1, 6) = 'local_'"

/** Bars from the first to the last of an evaluation; a run without one has -1 for both. */
export const BARS = 'CASE WHEN minutiaEndIndex + 0 < 0 THEN 0 ELSE minutiaEndIndex + 1 - minutiaStartIndex END'

/** Of one run, any part counting whole. Runs are added up in minutes, never in seconds. */
export const minutes = (seconds: string) => `round(${seconds} / 60.00 + 0.49)`

export const dayOf = (column: string) => `substr(${column}, 1, 10)`
export const monthOf = (column: string) => `substr(${column}, 1, 7)`

/** The columns of a `DayRun`, but for those that are named differently in the two tables of runs. */
export const DAY_RUN = `objectId, compositeScore, pitchScore, tempoScore, mistakeTempo, mistakePitch, mistakeDuration,
  ${BARS} AS minutiacount, trainStartDate, trainTimeBySec, updatedAt, pitchRecord, scoreRecord, playAudio,
  pitchRecordUrl, scoreRecordUrl, playAudioUrl, timeStamp, startDateTime, ${minutes('stayTimeBySec')} AS stayTime,
  phase1Duration, phase2Duration, phase3Duration, phase4Duration,
  ${SCORE_NAME} AS musicScoreName, ${TAKES} AS recordHistory`

/** The columns of a `DayTotal`. */
export const DAY_TOTAL = `${dayOf('trainStartDate')} AS date, SUM(${minutes('stayTimeBySec')}) AS stayTime,
  SUM(${BARS}) AS minutiacount, MAX(compositeScore) AS score, SUM(trainTimeBySec) AS trainTimeBySec`
