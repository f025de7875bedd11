import { SAMPLE_RATE } from '../../../src/phone/plugins/soundEngine/ear'
import { RECIPES } from '../../sounds/instruments'
import { centsOff } from '../../sounds/measure'
import { playNotes } from '../../sounds/soundfont'
import type { Sounding } from './notes'
import { sung } from './voice'
import { fromDecibels, powerOf } from './acoustics'

const BOWED_AND_BLOWN = [
  'Flute',
  'Oboe',
  'Clarinet',
  'Bassoon',
  'Saxophone',
  'TenorSaxophone',
  'Trumpet',
  'Horn',
  'Trombone',
  'Tuba',
  'Violin',
  'Viola',
  'Cello',
  'Contrabass',
]
/** What each instrument is in a soundfont. */
export const PROGRAMS: Record<string, number | 'drums'> = {
  ...Object.fromEntries(BOWED_AND_BLOWN.map((name) => [name, RECIPES[name]!.program])),
  Euphonium: RECIPES.Trombone!.program,
  ClassicalGuitar: RECIPES.ClassicalGuitar!.program,
  Piano: RECIPES.Piano!.program,
}

/** Seconds in which a note begins and ends. */
const ATTACK = 0.015
const RELEASE = 0.05
/** Seconds of a note that is over before it has settled. */
const SHORT = 0.3

interface Recorded {
  sound: Float32Array
  /** As it really is, of short and of long notes: soundfonts are up to 20 cents out of tune, and more where they begin. */
  short: number
  long: number
  /** The sample at which it speaks. */
  start: number
  /** What is left of it two seconds later, near the end. */
  fading: number
}

/** The notes of one instrument, for as many takes as one likes. */
export class Orchestra {
  private notes = new Map<number, Recorded>()

  constructor(
    private program: number | 'drums',
    /** None for instruments that are made. */
    private font?: string,
  ) {}

  private prepare(pitches: number[]) {
    const missing = [...new Set(pitches.map(Math.round))].filter((pitch) => !this.notes.has(pitch))
    if (!missing.length) return
    const sounds = this.font ? playNotes(this.program, missing, this.font) : missing.map(sung)
    sounds.forEach((sound, i) => this.notes.set(missing[i]!, recordedNote(Float32Array.from(sound), missing[i]!)))
  }

  /** `dying`: by how many dB a second each note dies away. */
  play(notes: Sounding[], dying = 0): Float32Array {
    this.prepare(notes.map(({ pitch }) => pitch))
    const end = Math.max(...notes.map(({ start, length }) => start + length)) + 2 * RELEASE
    const sound = new Float32Array(Math.ceil(end * SAMPLE_RATE))
    for (const note of notes) this.add(sound, note, dying)
    return sound
  }

  private add(take: Float32Array, { start, length, pitch, slide, softer = 0 }: Sounding, dying: number) {
    const recorded = this.notes.get(Math.round(pitch))!
    const rate = 2 ** ((pitch - (length < SHORT ? recorded.short : recorded.long)) / 12)
    const first = Math.round(start * SAMPLE_RATE)
    let place = recorded.start
    let faded = 1
    for (let i = 0; i < (length + RELEASE) * SAMPLE_RATE; i++) {
      const time = i / SAMPLE_RATE
      const low = slide.from * Math.max(0, 1 - time / slide.seconds)
      place += low ? rate * 2 ** (-low / 12) : rate
      // long notes go on from their middle
      if (place > recorded.sound.length - 0.5 * SAMPLE_RATE) {
        place -= 2 * SAMPLE_RATE
        faded *= recorded.fading
      }
      const at = Math.floor(place)
      const [a, b] = [recorded.sound[at]!, recorded.sound[at + 1]!]
      const shape =
        Math.min(1, time / ATTACK, (length + RELEASE - time) / RELEASE) * fromDecibels(-softer - dying * time) * faded
      if (first + i >= 0 && first + i < take.length) take[first + i]! += shape * (a + (b - a) * (place - at))
    }
  }
}

function recordedNote(sound: Float32Array, note: number): Recorded {
  const steady = sound.subarray(0.3 * SAMPLE_RATE, 1.3 * SAMPLE_RATE)
  const gain = fromDecibels(-20) / Math.sqrt(powerOf(steady) || 1)
  const window = 0.01 * SAMPLE_RATE
  const loud = powerOf(steady) * 0.12
  let start = 0
  while (start < 0.2 * SAMPLE_RATE && powerOf(sound.subarray(start, start + window)) < loud) start += window / 2
  const pitchUntil = (seconds: number) =>
    note + centsOff(sound.subarray(start + 0.03 * SAMPLE_RATE, start + seconds * SAMPLE_RATE), SAMPLE_RATE, note) / 100
  const [short, long] = [pitchUntil(SHORT), pitchUntil(1)]
  const near = sound.length - 0.5 * SAMPLE_RATE
  const levelAt = (sample: number) => powerOf(sound.subarray(sample - 0.2 * SAMPLE_RATE, sample))
  return {
    fading: Math.min(1, Math.sqrt(levelAt(near) / (levelAt(near - 2 * SAMPLE_RATE) || 1))),
    sound: sound.map((level) => gain * level),
    // an attack may be too rough for a pitch
    short: Math.abs(short - long) < 0.2 ? short : long,
    long,
    start: Math.max(0, start - 0.01 * SAMPLE_RATE),
  }
}
