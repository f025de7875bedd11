import { parseJSONStr } from '@/data/values'

/** What the microphone gave within one window of 2048 samples; one comes every 1024. */
export interface Frame {
  /** End of the window: live in ms on the engine's clock, in a recording in seconds from its start. */
  time: number
  /** In Hz. */
  frequency: number
  /** 0 to 1. */
  confidence: number
  /** 0 to 100. */
  volume: number
  /** What else may sound, each with its confidence. */
  others?: Other[]
  /** What the sound of the last so many seconds is made of; only while the recording itself is at hand. */
  overtones?: (seconds: number) => Overtone[]
  /** A piano's key was struck just now, though it may have sounded before. */
  isStruck?: boolean
}

/** One of the pure tones in a sound. */
export interface Overtone {
  pitch: number
  /** 1 is the loudest of them. */
  level: number
}

type Other = readonly [frequency: number, confidence: number]

/** A frame as the sound engine writes it, into the file of a take too. Its numbers are texts. */
export interface DetectFrame {
  isDetectData: true
  timeStr: string
  onset: object
  pitch: { pitchyinfast: { frequency: string; freqConfidence: string; others?: Other[] } }
  volume: string
}

/** What iPhones and iPads send of it. */
interface CompactFrame {
  t: number
  fc: number
  f: number
  v: number
  o?: Other[]
}

export const frameFrom = ({ timeStr, volume, pitch: { pitchyinfast } }: DetectFrame): Frame => ({
  time: Number(timeStr),
  frequency: Number(pitchyinfast.frequency),
  confidence: Number(pitchyinfast.freqConfidence),
  volume: Number(volume),
  others: pitchyinfast.others,
})

/** A live frame as the sound engine sends it; nothing when the text holds none. */
export function readFrame(text: string): Frame | undefined {
  const sent = parseJSONStr<{ value?: DetectFrame } | CompactFrame>(text)
  if ('t' in sent) return { time: sent.t, frequency: sent.f, confidence: sent.fc, volume: sent.v, others: sent.o }
  return sent.value?.isDetectData ? frameFrom(sent.value) : undefined
}
