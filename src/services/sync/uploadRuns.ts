import { selectNotUploadData, updateObjectId, type TrainRow } from '@/practice'
import { getCrntUserId } from '../currentUser'
import { createOnce, keepOldest } from '../request'
import { uploadRunFiles } from './runFiles'
import { runForServer, sameRun } from './serverRun'

/**
 * Each run goes up behind its files. One whose files don't all arrive waits for the next time, and those of others wait
 * until they sign in: the server takes a run from its player alone.
 */
export async function uploadRuns() {
  for (const run of await selectNotUploadData()) {
    if (run.userId !== getCrntUserId()) continue
    const { code } = await uploadRunFiles(run)
    if (code === '0000') await send(run)
  }
}

async function send(run: TrainRow) {
  const same = sameRun(run)
  // it may have arrived before, and more than once, when the app ended or the line broke ahead of the answer
  const arrived = await keepOldest('musicTrain', same)
  const { objectId, createdAt } = arrived ?? (await createOnce('musicTrain', runForServer(run), same))
  await updateObjectId(run.objectId, { ...run, objectId, updatedAt: createdAt })
}
