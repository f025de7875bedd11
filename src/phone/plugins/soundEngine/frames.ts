import { HOP, SAMPLE_RATE, type Heard } from './ear'

/** What the detectors are switched on for; what is off counts as nothing heard. */
interface Switches {
  pitch: boolean
  volume: boolean
}
const EVERYTHING: Switches = { pitch: true, volume: true }

const rounded = (value: number, digits: number) => Number(value.toFixed(digits))

/** What iPhones and iPads send. */
export function compactFrameOf({ frequency, confidence, volume, others }: Heard, time: number, on = EVERYTHING) {
  return {
    t: rounded(time, 4),
    fc: on.pitch ? rounded(confidence, 3) : 0,
    f: on.pitch ? rounded(frequency, 2) : 0,
    v: on.volume ? rounded(volume, 1) : 0,
    // most frames have none, and a take has thousands
    ...(on.pitch &&
      others.length && { o: others.map((other) => [rounded(other.frequency, 1), rounded(other.confidence, 2)]) }),
  }
}

/** The record that travels through the app; its numbers are texts. */
export function frameOf(heard: Heard, time: number, on = EVERYTHING) {
  const { t, fc, f, v, o: others } = compactFrameOf(heard, time, on)
  return {
    isDetectData: true,
    timeStr: String(t),
    onset: {},
    pitch: { pitchyinfast: { frequency: String(f), freqConfidence: String(fc), others } },
    volume: String(v),
  }
}

/** The frame file of a recording, with times in seconds from its start. */
export const frameFile = (heard: Heard[]) =>
  JSON.stringify({ log: heard.map((one, i) => frameOf(one, ((i + 1) * HOP) / SAMPLE_RATE)) })
