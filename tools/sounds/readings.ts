import type { DetectFrame } from '../../src/engine/listening/frame'
import { FollowPitchDetect } from '../../src/engine/listening/noteTracker'
import { SteadyPitch } from '../../src/engine/listening/steady'
import { hearAll, HOP, SAMPLE_RATE } from '../../src/phone/plugins/soundEngine/ear'
import { frameOf } from '../../src/phone/plugins/soundEngine/frames'

export interface Reading {
  /** Seconds from the beginning of the sound. */
  time: number
  /** A MIDI note with a fraction. */
  pitch: number
}

/** What the tuner is told of a sound. */
export function readingsOf(sound: Float32Array): Reading[] {
  const tracker = new FollowPitchDetect()
  const steady = new SteadyPitch()
  let heard: number | undefined
  tracker.RegisterOneEvent(0, (note) => (heard = note), 3)
  return hearAll(sound).flatMap((frame, i) => {
    const time = ((i + 1) * HOP) / SAMPLE_RATE
    heard = undefined
    tracker.soundProc_do(frameOf(frame, (1000 * time).toFixed(1)) as DetectFrame)
    const pitch = heard === undefined ? undefined : steady.next(heard)
    return pitch ? { time, pitch } : []
  })
}
