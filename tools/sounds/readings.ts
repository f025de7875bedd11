import { FollowPitchDetect } from '../../src/engine/listening/followPitchDetect'
import { readNotes } from '../../src/engine/listening/readings'
import { hearAll, HOP, SAMPLE_RATE } from '../../src/phone/plugins/soundEngine/ear'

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
  for (const { frequency, confidence, volume } of hearAll(sound)) {
    time += HOP / SAMPLE_RATE
    tracker.soundProc_do({ time: 1000 * time, frequency, confidence, volume })
    endFrame()
  }
  return readings
}
