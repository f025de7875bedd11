import { storage } from '@/phone'
import { useAppStore } from '@/store'
import { checkAndDownloadTrainFile } from '../catalogue'
import { whyNotFetched } from '../files'
import { pushAffair } from '../jobQueue'
import { syncCreateSummaryToday, syncLocalDataToBmob, syncLocalSummaryToBmob } from '../sync'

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

/** For `Opening.onClose`: sends the runs that wait on this phone, and their days, behind the jobs queued before. */
export function queueRunUpload() {
  const userId = useAppStore().userInfo.objectId
  pushAffair(async () => {
    await syncCreateSummaryToday(userId).catch(() => {})
    await syncLocalDataToBmob()
    await syncLocalSummaryToBmob(userId)
  })
}
