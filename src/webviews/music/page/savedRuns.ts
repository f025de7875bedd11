import { storage, webviews } from '@/phone'
import { OPERATOR_HISTORY, runOwnerId, storedRunId } from '@/practice'
import { hundredths, OsmdDataService, type PracticeRun } from '../practiceData'

/**
 * Runs wait in a cache until the database has them: a visit that ends without a goodbye is stored by a later one. The
 * page that a run belongs to keeps it up to date there, and a run is known by the time at which its visit began.
 */
export function cacheRun(run: PracticeRun) {
  const runs = cachedRuns()
  const known = runs.findIndex(({ startDateTime }) => startDateTime === run.startDateTime)
  storage.set('PRACTICE_DETAIL_CACHE', known < 0 ? [...runs, run] : runs.with(known, run))
}

function cachedRuns(): PracticeRun[] {
  const runs = storage.get('PRACTICE_DETAIL_CACHE')
  return Array.isArray(runs) ? runs : []
}

/** Whether a run outlasts the app: in the database, or in the cache until that has room for it. */
export const isSafe = async ({ startDateTime }: PracticeRun): Promise<boolean> =>
  !cachedRuns().some((run) => run.startDateTime === startDateTime) || storage.isKept('PRACTICE_DETAIL_CACHE')

export const forgetRun = ({ startDateTime }: PracticeRun) =>
  storage.set(
    'PRACTICE_DETAIL_CACHE',
    cachedRuns().filter((run) => run.startDateTime !== startDateTime),
  )

let last: Promise<void> = Promise.resolve()

/** Stores what waits, one after the other, but for the visit that still goes on. What fails waits on. */
export function storeCachedRuns(goingOn?: string): Promise<void> {
  last = last.then(() => store(goingOn)).catch((error) => console.error('runs not stored:', error))
  return last
}

async function store(goingOn?: string) {
  if (!(await isOurTurn())) return
  for (const run of cachedRuns().reverse()) {
    if (run.startDateTime === goingOn) continue
    // whoever has signed in since doesn't get it
    run.userId ??= await runOwnerId()
    run.objectId ??= await storedId(run, run.userId)
    // a page may be gone before the database is there: a later one stores what it has left
    if (window.closed) return
    const { code } = await OsmdDataService.submitPracticeData(run, run.fileDetail)
    if (code === '0000') forgetRun(run)
    else cacheRun(run)
  }
}

/** Of the hidden page and the one in use only one stores, or both would store the same run. */
async function isOurTurn() {
  if (window.frameElement?.id === 'P-FIND-UPLOAD') return !webviews.get('MUSIC_WEBVIEW')
  const hidden = webviews.get('P-FIND-UPLOAD')
  if (hidden) await new Promise<void>((resolve) => hidden.onClose(resolve))
  return true
}

/** The page can end after a run was stored, but before it left the cache. */
const storedId = (run: PracticeRun, userId: string) =>
  storedRunId({
    id: run.musicId,
    startDateTime: run.startDateTime,
    userId,
    trainTimeBySec: hundredths(run.playDuration),
    [OPERATOR_HISTORY]: run.operatorHistory ?? '',
    playAudio: run.fileDetail.audio,
  })
