import { parseJSONStr } from '@/data/values'

/** What the microphone gave within one window of 2048 samples; one comes every 1024. Numbers may be decimal texts. */
export interface DetectFrame {
  isDetectData: true
  /** End of the window: live in ms on the engine's clock, in a take's file in seconds from its start. */
  timeStr: string | number
  onset: object
  pitch: {
    pitchyinfast: {
      frequency: string | number
      freqConfidence: string | number
      /** What else may sound, each with its confidence. */
      others?: Other[]
    }
  }
  /** 0 to 100. */
  volume: string | number
}

type Other = readonly [frequency: number, confidence: number]

/** What iPhones and iPads send of a frame. */
interface CompactFrame {
  t: number
  fc: number
  f: number
  v: number
  o?: Other[]
}

/** A live frame as the sound engine sends it; nothing when the text holds none. */
export function readFrame(text: string): DetectFrame | undefined {
  const { value, t, fc, f, v, o } = parseJSONStr<{ value?: DetectFrame } & Partial<CompactFrame>>(text)
  if (t === undefined) return value?.isDetectData ? value : undefined
  return {
    isDetectData: true,
    timeStr: String(t),
    onset: {},
    pitch: { pitchyinfast: { frequency: String(f), freqConfidence: String(fc), ...(o && { others: o }) } },
    volume: String(v),
  }
}
