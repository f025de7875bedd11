import type { DetectFrame } from '../listening/frame'
import { modeOf, pitchOf } from './pitch'

/** One frame of the microphone. */
export interface Point {
  /** Seconds. */
  time: number
  /** Below 0 when there is none. */
  pitch: number
  volume: number
  confidence: number
  isNoise: boolean
  /** The note it belongs to, as its neighbours agree; x.5 lies between two semitones. */
  label: number
}

/** With less confidence a frame holds no note. */
const PITCHED = 0.45

const UNDECIDED = 0
export const NOISE = -1

/** Finds out which frames belong to a note, and to which. */
export class Hearing {
  readonly points: Point[] = []
  /** Follows the volume of the room. */
  private background = 45

  /** `agreeing`: how many frames make a note. */
  constructor(private agreeing: number) {}

  add({ timeStr, volume: heard, pitch }: DetectFrame): Point {
    const volume = Number(heard)
    const confidence = Number(pitch.pitchyinfast.freqConfidence)
    if (volume > 0 && volume < 100 && confidence < PITCHED) this.background += (volume - this.background) / 2400
    const point = {
      time: Number(timeStr),
      pitch: pitchOf(Number(pitch.pitchyinfast.frequency)),
      volume,
      confidence,
      isNoise: volume < 1.05 * this.background,
      label: UNDECIDED,
    }
    this.points.push(point)
    this.label()
    return point
  }

  /** What the newest frames agree on holds for all of them. */
  private label() {
    const before = this.points.at(-this.agreeing - 1)
    if (!before) return
    const window = this.points.slice(-this.agreeing)
    const label = this.labelOf(window, before)
    if (label !== UNDECIDED) for (const point of window) point.label = label
  }

  private labelOf(window: Point[], before: Point): number {
    // a loud room is no note either
    const isNoise = (point: Point) => point.isNoise || point.confidence < PITCHED
    const otherwise = window.every(isNoise) ? NOISE : UNDECIDED
    if (window.some(({ pitch, confidence }) => pitch < 0 || confidence < PITCHED)) return otherwise

    const notes = window.map(({ pitch }) => Math.round(pitch))
    if (notes.every((note) => (note - notes[0]!) % 12 === 0)) {
      const volume = window.reduce((sum, { volume }) => sum + volume, 0) / window.length
      return volume < 0.85 * this.background ? NOISE : modeOf(notes)
    }
    return isBetweenNotes(window, before) ? betweenNotes(window) : otherwise
  }
}

/** A steady pitch halfway from one semitone to the next wavers between both. */
function isBetweenNotes(window: Point[], before: Point): boolean {
  const classes = window.map(({ pitch }) => pitch % 12)
  return (
    Math.max(...classes) - Math.min(...classes) <= 0.5 &&
    window.every(({ confidence }) => confidence > 0.75) &&
    [before, ...window.slice(0, -1)].every(({ label }) => label === UNDECIDED || !Number.isInteger(label))
  )
}

function betweenNotes(window: Point[]): number {
  const octave = modeOf(window.map(({ pitch }) => pitch - (pitch % 12)))
  return octave + Math.floor(window[0]!.pitch % 12) + 0.5
}
