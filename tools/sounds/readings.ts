import type { DetectFrame } from '../../src/engine/listening/frame'
import { FollowPitchDetect } from '../../src/engine/listening/followPitchDetect'
import { readNotes } from '../../src/engine/listening/readings'
import { hearAll, HOP, SAMPLE_RATE } from '../../src/phone/plugins/soundEngine/ear'
import { frameOf } from '../../src/phone/plugins/soundEngine/frames'

export interface Reading {
  /** Seconds from the beginning of the sound. */
  time: number
  /** A MIDI note with a fraction. */
  pitch: number
}

/** What the tuner is told of a sound, without its silences. */
export function readingsOf(sound: Float32Array): Reading[] {
  const readings: Reading[] = []
  const tracker = new FollowPitchDetect()
  let time = 0
  const endFrame = readNotes(tracker, (pitch) => pitch && readings.push({ time, pitch }))
  for (const heard of hearAll(sound)) {
    time += HOP / SAMPLE_RATE
    tracker.soundProc_do(frameOf(heard, (1000 * time).toFixed(1)) as DetectFrame)
    endFrame()
  }
  return readings
}
