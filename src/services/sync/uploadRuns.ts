import { selectNotUploadData, updateObjectId, type TrainRow } from '@/practice'
import { create, find } from '../request'
import { uploadRunFiles } from './runFiles'
import { nameOf, runForServer } from './serverRun'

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
  // it may have arrived before, when the app ended or the line broke ahead of the answer
  const [arrived] = await find('musicTrain', { where: nameOf(run), limit: 1 })
  const { objectId, createdAt } = arrived ?? (await create('musicTrain', runForServer(run)))
  const uploaded = { ...run, objectId, updatedAt: createdAt }
  console.log('上传后的databomb', JSON.stringify(uploaded))
  await updateObjectId(run.objectId, uploaded)
}
