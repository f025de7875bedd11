import { errorJSON } from '@/data/values'
import { TAKES, takesOf, updateRecordItem, type TrainRow } from '@/practice'
import { uploadFileToOss } from '../files'

/** Names the columns, or the files of takes, that didn't arrive. */
type FileResult = { code: '0000' | '0003'; info: string } | { code: '0002'; info: string; data: string[] }

/** The local path of each file of a session, and the column of its address. */
const MAIN_FILES = [
  ['playAudio', 'playAudioUrl'],
  ['pitchRecord', 'pitchRecordUrl'],
  ['scoreRecord', 'scoreRecordUrl'],
] as const

const isAddress = (text: string) => /^https?:\/\//.test(text)

/** Sends what isn't sent yet of a run's files. What arrives is written down, so nothing goes up twice. */
export async function uploadRunFiles(run: TrainRow): Promise<FileResult> {
  try {
    const failed = await uploadMainFiles(run)
    if (!failed.length) failed.push(...(await uploadTakeFiles(run)))
    return failed.length
      ? { code: '0002', info: '有文件未同步，需要继续上传', data: failed }
      : { code: '0000', info: '所有文件都已上传，可以同步至数据库' }
  } catch (error) {
    console.error('uploadRunFiles: ', errorJSON(error))
    return { code: '0003', info: '未知的上传错误。。。' }
  }
}

async function uploadMainFiles(run: TrainRow) {
  const failed: string[] = []
  if (!run.playAudio && !run.playAudioUrl) return failed
  for (const [path, url] of MAIN_FILES) {
    if (!run[path] || isAddress(run[url])) continue
    const answer = await uploadFileToOss(run[path])
    if (isAddress(answer)) {
      run[url] = answer
      await updateRecordItem(run.objectId, url, answer)
    } else failed.push(url)
  }
  return failed
}

async function uploadTakeFiles(run: TrainRow) {
  const takes = takesOf(run[TAKES])
  const arrived = new Map(MAIN_FILES.map(([path, url]) => [run[path], run[url]]))
  const failed: string[] = []
  for (const take of takes) {
    const { file = {}, netFile = {} } = take
    for (const [kind, path] of Object.entries(file)) {
      const known = arrived.get(path) ?? ''
      const answer = !path || isAddress(known) ? known : await uploadFileToOss(path)
      if (path && !isAddress(answer)) {
        failed.push(kind)
        continue
      }
      if (path) netFile[kind] = answer
      delete file[kind]
    }
    take.netFile = netFile
    if (!Object.keys(file).length) delete take.file
  }
  run[TAKES] = JSON.stringify(takes)
  await updateRecordItem(run.objectId, TAKES, run[TAKES])
  return failed
}
