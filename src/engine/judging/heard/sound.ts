import type { Frame } from '../../listening/frame'
import { pitchOf } from '../pitch'

/** What one frame of the microphone holds. */
export interface Sound {
  /** Seconds. */
  time: number
  /** Below 0 when there is none. */
  pitch: number
  volume: number
  confidence: number
}

export interface Point extends Sound {
  /** Is it the note that the score has at this moment? */
  isAwaited: boolean
  /** Nobody plays any more, but the room rings on. */
  isEcho: boolean
  isNoise: boolean
  isStruck?: boolean
  overtones?: Frame['overtones']
  /** The note it belongs to, as its neighbours agree; x.5 lies between two semitones. */
  label: number
}

export const soundIn = ({ time, frequency, confidence, volume }: Frame): Sound => ({
  time,
  pitch: pitchOf(frequency),
  volume,
  confidence,
})
