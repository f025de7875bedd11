import { now } from '@/data/clock'
import { formatDateTime, toDate } from '@/data/dates'
import { errorJSON } from '@/data/values'
import { files, storage, type PracticeDetail } from '@/phone'
import {
  insertRow,
  makingRoom,
  OPERATOR_HISTORY,
  POSSIBLE_SCORE,
  runOwnerId,
  SCORE_NAME,
  syncCreateSummaryToday,
  TAKES,
} from '@/practice'

/** A run of the score page. */
export interface PracticeRun extends PracticeDetail {
  /** Once it is stored. */
  objectId?: string
  /** Seconds on the page. */
  stayDuration?: number
}

/** The score page's way into the phone's database. */
export const OsmdDataService = {
  /** Names the recordings that the page will make after the user who is signed in. */
  async init() {
    const userId = await runOwnerId()
    storage.set('AUDIO_PREFIX', files.isName(userId) ? userId : String(Date.now()))
  },

  /**
   * Stores a run for its player and brings the summary of its day in step; never rejects. Where only the summary failed, the
   * run may be handed in again as it now is: it won't be stored twice.
   */
  async submitPracticeData(run: PracticeRun, fileDetail: PracticeRun['fileDetail']) {
    try {
      const userId = run.userId ?? (await runOwnerId())
      run.objectId ??= await store(run, fileDetail, userId)
      await syncCreateSummaryToday(userId, lastPlayed(run).slice(0, 10))
      return { code: '0000', info: 'insert practice success' }
    } catch (error) {
      return { code: '0001', info: errorJSON(error) }
    }
  },
}

/** When a run was practised, however late it is stored. Runs that an older version left here know only their beginning. */
const lastPlayed = (run: PracticeRun) => run.lastPlayed ?? run.startDateTime

/** The moment that names the run stored last. */
let named = 0

async function store(run: PracticeRun, { pitchQueue, score, audio }: PracticeRun['fileDetail'], userId: string) {
  // runs that waited are stored within a millisecond: one of them would be refused
  named = Math.max(Date.now(), named + 1)
  const objectId = `local_${named}`
  const time = lastPlayed(run)
  run.stayDuration = stayTime(run)
  const row = {
    objectId,
    id: run.musicId,
    userId,
    // no evaluation has less than its first points
    compositeScore: run.score.average || -1,
    [POSSIBLE_SCORE]: run.score.best ?? 0,
    tempoScore: 0,
    mistakeTempo: run.count.tempoError,
    mistakePitch: run.count.pitchError,
    mistakeDuration: 0,
    minutiaStartIndex: run.sectionRange.start,
    minutiaEndIndex: run.sectionRange.end,
    trainStartDate: time,
    updatedAt: formatDateTime(now()),
    timeStamp: time.slice(11),
    startDateTime: run.startDateTime,
    trainTimeBySec: hundredths(run.playDuration),
    stayTimeBySec: run.stayDuration,
    phase1Duration: hundredths(run.duration.phase1Duration),
    phase2Duration: hundredths(run.duration.phase2Duration),
    phase3Duration: hundredths(run.duration.phase3Duration),
    phase4Duration: hundredths(run.duration.phase4Duration),
    pitchRecord: pitchQueue,
    scoreRecord: score,
    playAudio: audio,
    [OPERATOR_HISTORY]: run.operatorHistory,
    [SCORE_NAME]: run.musicScoreName,
    [TAKES]: JSON.stringify(run.recordHistory ?? []),
  }
  await makingRoom(() => insertRow('TRAINLIST', row))
  return objectId
}

export const hundredths = (seconds: number) => Math.round(seconds * 100) / 100

/** Who plays little hasn't practised all the time. A clock that was set back meanwhile shows less than was played. */
function stayTime(run: PracticeRun) {
  const { startDateTime, playDuration } = run
  if (!playDuration) return 30
  const seconds = (toDate(run.leftAt ?? lastPlayed(run)).getTime() - toDate(startDateTime).getTime()) / 1000
  return Math.min(Math.max(seconds, hundredths(playDuration)), hundredths(2 * playDuration))
}
