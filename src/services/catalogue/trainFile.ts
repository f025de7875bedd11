import { MUSIC_BASE_URL } from '@/data/config'
import { pause } from '@/data/pause'
import { checkScorePNGFile, downLoadFiles, isExistFile, renewIfOutdated } from '../files'

const PATIENCE = 5000
const FOLDER = '_documents/cloudMusicXML/'

interface MissingFile {
  netUrl: string
  localPath: string
}
type Readiness = { code: '0001'; info: string } | { code: '0002'; info: string; data: MissingFile[] }

/** Sees to it that the score of a piece is on the phone: "0001" it is, "0002" it could not be fetched. */
export async function checkAndDownloadTrainFile(id: string): Promise<Readiness> {
  const path = `${FOLDER}${id}.d`
  // an old score is good enough for whoever would have to wait
  await Promise.race([renewIfOutdated(id).catch(console.error), pause(PATIENCE)])
  const picture = checkScorePNGFile(id)
  if (await isExistFile(path)) {
    await picture
    return { code: '0001', info: '所有文件都已存在，可以进入回放模式' }
  }

  const netUrl = `${MUSIC_BASE_URL}/cloudMusicXML/${id}.d`
  try {
    await Promise.all([downLoadFiles([{ localUrl: path, netUrl }]), picture])
    return { code: '0001', info: '所有文件都已下载成功，可以进入训练页面' }
  } catch {
    console.error('download audio error')
    return { code: '0002', info: '有文件未同步，需要下载', data: [{ netUrl, localPath: FOLDER }] }
  }
}
