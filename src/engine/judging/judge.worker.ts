import { answerTasks } from '@/phone/tasks'
import { type Judged, judgePlaced, type PlacedTake } from './placedTake'
import { keyEar, weightsIn } from './heard/keys/keyEar'

/** What the page is told before the answer. */
export interface KeyProgress {
  part: number
}
let told = 0
/** It listens from the beginning to the end, but for second looks. */
function tell(part: number) {
  if (part < told + 0.01) return
  told = part
  self.postMessage({ part } satisfies KeyProgress)
}

const tasks = {
  /** Tells that it is there. */
  begin() {},
  judge(take: PlacedTake, samples: Float32Array, file: ArrayBuffer): Judged {
    const { trainScoreInfo, detectEventChain } = judgePlaced(take, keyEar(samples, weightsIn(file), tell))
    return { trainScoreInfo, detectEventChain }
  },
}
export type KeyTasks = typeof tasks

answerTasks(tasks)
