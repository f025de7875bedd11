import { initBackAffairQueueSystem, pushAffair } from '@/services/jobQueue'
import { syncLocalDataToBmob } from '@/services/sync'

const EVERY = 600_000

let timer: ReturnType<typeof setInterval> | undefined

/** From now on, as long as the app runs, sends the runs that wait on this phone every ten minutes. */
export function keepUploading() {
  initBackAffairQueueSystem()
  timer ??= setInterval(() => pushAffair(syncLocalDataToBmob), EVERY)
}
