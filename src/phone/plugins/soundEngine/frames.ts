import { HOP, SAMPLE_RATE, type Heard } from './ear'

/** What the detectors are switched on for; what is off counts as nothing heard. */
export interface Switches {
  pitch: boolean
  volume: boolean
}
export const EVERYTHING: Switches = { pitch: true, volume: true }

const otherOf = ({ frequency, confidence }: Heard['others'][number]) =>
  [Number(frequency.toFixed(1)), Number(confidence.toFixed(2))] as const

/** The record that travels through the app; its numbers are texts. */
export function frameOf({ frequency, confidence, volume, others }: Heard, time: string, on = EVERYTHING) {
  return {
    isDetectData: true,
    timeStr: time,
    onset: {},
    pitch: {
      pitchyinfast: {
        frequency: on.pitch ? frequency.toFixed(2) : '0',
        freqConfidence: on.pitch ? confidence.toFixed(3) : '0',
        // most frames have none, and a take has thousands
        ...(on.pitch && others.length && { others: others.map(otherOf) }),
      },
    },
    volume: on.volume ? volume.toFixed(1) : '0',
  }
}

/** The same as iPhones and iPads send it. */
export function compactFrameOf(heard: Heard, time: string, on = EVERYTHING) {
  const { timeStr, pitch, volume } = frameOf(heard, time, on)
  const { frequency, freqConfidence, others } = pitch.pitchyinfast
  return { t: Number(timeStr), fc: Number(freqConfidence), f: Number(frequency), v: Number(volume), o: others }
}

/** The frame file of a recording, with times in seconds from its start. */
export const frameFile = (heard: Heard[]) =>
  JSON.stringify({ log: heard.map((one, i) => frameOf(one, (((i + 1) * HOP) / SAMPLE_RATE).toFixed(4))) })
