import { selectNotUploadData, updateObjectId, type TrainRow } from '@/practice'
import { createOnce, keepOldest } from '../request'
import { uploadRunFiles } from './runFiles'
import { runForServer, sameRun } from './serverRun'

/** Each run goes up behind its files. One whose files don't all arrive waits for the next time. */
export async function uploadRuns() {
  const runs = await selectNotUploadData()
  console.log(`本地未上传数据由${runs.length}条`)
  for (const run of runs) {
    const { code } = await uploadRunFiles(run)
    if (code === '0000') await send(run)
  }
}

async function send(run: TrainRow) {
  const same = sameRun(run)
  // it may have arrived before, and more than once, when the app ended or the line broke ahead of the answer
  const arrived = await keepOldest('musicTrain', same)
  const { objectId, createdAt } = arrived ?? (await createOnce('musicTrain', runForServer(run), same))
  const uploaded = { ...run, objectId, updatedAt: createdAt }
  console.log('上传后的databomb', JSON.stringify(uploaded))
  await updateObjectId(run.objectId, uploaded)
}
