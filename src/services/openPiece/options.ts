import { storage } from '@/phone'
import { checkAndDownloadTrainFile } from '../catalogue'
import { whyNotFetched } from '../files'

/** For `Opening.makeReady`: fetches what the phone lacks of the score. */
export async function isScoreReady(id: string): Promise<true | string> {
  const code = await checkAndDownloadTrainFile(id).then(
    (answer) => answer.code,
    () => '9999',
  )
  return code === '0001' || whyNotFetched('乐谱文件没有下载成功，请重新选择乐器等级下载。')
}

/** The user's setting for `Opening.projection`. */
export const isProjecting = () => Boolean(storage.get('MUSIC_SCORE_TEST_PARAMS')?.isScreenProjectionMode)
