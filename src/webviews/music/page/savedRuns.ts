import { database, storage, webviews } from '@/phone'
import { selectUserInfo } from '@/practice'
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

export const signedInId = async () => (await selectUserInfo())[0]?.userId ?? ''

let last: Promise<void> = Promise.resolve()

/** Stores what waits, one after the other, but for the visit that still goes on. What fails waits on. */
export function storeCachedRuns(goingOn?: string): Promise<void> {
  last = last.then(() => store(goingOn)).catch((error) => console.error('runs not stored:', error))
  return last
}

async function store(goingOn?: string) {
  if (!(await isOurTurn())) return
  const userId = await signedInId()
  for (const run of cachedRuns().reverse()) {
    // who signs in later doesn't get the runs of somebody else
    if (run.startDateTime === goingOn || (run.userId ?? userId) !== userId) continue
    run.objectId ??= await storedId(run, userId)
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

/**
 * The page can end after a run was stored, but before it left the cache. Another phone of the user may have begun the same
 * piece in the same second: its run came here without a history and without files.
 */
async function storedId(run: PracticeRun, userId: string): Promise<string | undefined> {
  const [row] = await database.select<{ objectId: string }>('tolvData', {
    sql: `SELECT objectId FROM TRAINLIST WHERE id = ? AND startDateTime = ? AND userId = ?
      AND trainTimeBySec = ? AND fieldRsvd1 = ? AND playAudio = ?`,
    values: [
      run.musicId,
      run.startDateTime,
      userId,
      hundredths(run.playDuration),
      run.operatorHistory,
      run.fileDetail.audio,
    ],
  })
  return row?.objectId
}
