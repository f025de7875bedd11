import { dialogs } from '@/phone'
import { covered } from './covered'

/**
 * Files may go up for minutes. No tap gets through meanwhile, but the back key calls it off, which rejects like every other
 * failure.
 */
export async function uploading<T>(run: (calledOff: AbortSignal) => Promise<T>): Promise<T> {
  const stop = new AbortController()
  const calledOff = new Promise<never>((_, reject) => (stop.signal.onabort = () => reject(stop.signal.reason)))
  const giveBackKey = dialogs.takeBack(() => stop.abort())
  return covered(() => Promise.race([run(stop.signal), calledOff]), '上传中').finally(giveBackKey)
}
