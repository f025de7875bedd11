import { pause } from '@/data/pause'
import type { PageParams } from '@/phone'
import { Control } from './control'
import { IdleTimer } from './idleTimer'
import { showToast } from './messages'
import { ModelTone } from './modelTone'
import { Modes } from './modes'
import { Review } from './review'
import { newState } from './state'
import type { Studio } from './studio'
import { Takes } from './takes'
import { TapLock } from './tapLock'
import { Taps } from './taps'
import { Visit } from './visit'

const PATIENCE = 1000 // ms

/** Puts the parts of the page together. `onEnd` runs once, when the visit is over and its run is stored. */
export function assemble(piece: PageParams, studio: Studio, onEnd: () => unknown) {
  const state = newState(piece)
  const modes = new Modes(studio, state)
  const visit = new Visit(studio, state, piece)
  const review = new Review(studio, state, modes)
  const idle = new IdleTimer(async () => {
    if (review.isOfLastTake) await leave()
    await leave()
  })
  const parts = { studio, state, modes, visit, review, idle, tapLock: new TapLock() }
  const takes = new Takes(parts)
  const taps = new Taps(studio, state, modes)
  const control = new Control({ ...parts, takes, taps, modelTone: new ModelTone(studio, state), leave })

  let ending: Promise<unknown> | undefined
  /** Back to practice, or out; a second tap waits for the first. */
  async function leave() {
    if (review.isOfLastTake) review.close()
    else await (ending ??= end())
  }
  async function end() {
    idle.clear()
    takes.readiness.giveUp()
    review.stop()
    visit.endPlaying()
    await takes.recording.leave()
    studio.player.stop()
    // it closes with the page at the latest
    const closed = Promise.race([studio.detector.close(), pause(PATIENCE)])
    await Promise.allSettled([closed, visit.store()])
    return onEnd()
  }

  studio.player.stepClickCb = (step) => control.tapScore(step)
  studio.analyser.onFollowPitchEndCb = () => void takes.pause()
  studio.detector.onLost = () => {
    showToast('麦克风断开了，练习已停止', 3000)
    void control.stop()
  }
  return { ...parts, takes, control }
}
