import type { Point, Sound } from './sound'
import { middleOf, nearPitchClass, PITCHED, samePitchClass } from '../pitch'

// volumes in dB

/** Frames that tell how loud somebody plays: a click is over before it is half of them. */
const PLAYED = 15
const SOFTER = 7
/** Within `FRAMES`. No instrument dies away as quickly, but every room does. */
const FALL = 5
const FRAMES = 4
/** A sound that rises so far above the softest of an echo ends it. */
const STRUCK = 7
/** An echo that never fell so far below the playing was none: the note had only wavered. */
const SILENT = 12
/** What is struck while a room rings on is one's own unless it is so much softer: then it comes from somebody else. */
const OWN = 12
const SURE = 0.85
/** An echo that stands still is none: somebody plays the note again, softly. */
const STEADY = 0.7
/** A quick note that is struck into its own echo is louder than so many frames before, and hardly softer than others. */
const QUICK = { frames: 2, softer: 10 }
/** Frames belong to a soft note that are up to so much louder than its newest, or softer: others were still the echo. */
const SAME = { louder: 2, softer: 3 }

/** A softer note that follows a loud one is no echo of it. */
const isOtherNote = ({ pitch, confidence }: Sound, before: Sound) =>
  confidence > SURE && before.confidence > SURE && !nearPitchClass(pitch, before.pitch)

/** Tells when nobody plays any more and only the room rings on. */
export class EchoWatch {
  /** Volumes of the last frames in which somebody played. */
  private played: number[] = []
  private echo?: { note: number; start: number; played: number; softest: number }
  /** The first point of a note that was struck into an echo: what was loud before it tells nothing. */
  private struck = 0

  constructor(private points: Point[]) {}

  /** Whether the sound that comes after the points is an echo. */
  hears(sound: Sound): boolean {
    const { volume } = sound
    const before = this.points.at(-FRAMES)
    if (!before) return false
    if (this.echo) {
      if (this.goesOn(this.echo, sound, before)) return true
      if (volume > this.echo.played - OWN) this.struck = this.points.length
      this.echo = undefined
    }
    if (this.points.length - FRAMES >= this.struck && volume < before.volume - FALL) {
      const played = middleOf(this.played.toSorted((a, b) => a - b)) ?? 0
      if (volume < played - SOFTER && !isOtherNote(sound, before)) {
        this.echo = { note: Math.round(before.pitch), start: this.points.length, played, softest: volume }
        return true
      }
    }
    this.played.push(volume)
    if (this.played.length > PLAYED) this.played.shift()
    return false
  }

  private goesOn(echo: NonNullable<EchoWatch['echo']>, sound: Sound, before: Point): boolean {
    const { pitch, volume, confidence } = sound
    const isSteady =
      this.isStruckAgain(echo, sound) ||
      (confidence > STEADY && this.points.length > echo.start + FRAMES && volume > before.volume - 1)
    const isSameNote = confidence < PITCHED || samePitchClass(Math.round(pitch), echo.note)
    if (isSameNote && !isSteady && volume < echo.softest + STRUCK) {
      echo.softest = Math.min(echo.softest, volume)
      return true
    }
    if (Math.abs(pitch - echo.note) < 1 && echo.softest > echo.played - SILENT) this.takeBack(echo.start)
    else if (isSteady && isSameNote) this.playAgain(echo.start, sound)
    return false
  }

  private isStruckAgain({ start, played }: NonNullable<EchoWatch['echo']>, { volume, confidence }: Sound): boolean {
    const before = this.points.at(-QUICK.frames)!
    const isInEcho = this.points.length >= start + QUICK.frames
    const isClear = confidence > SURE && before.confidence > SURE
    return isInEcho && isClear && volume > before.volume && volume > played - QUICK.softer
  }

  /** Softly, for some frames already. */
  private playAgain(start: number, { pitch, volume: loud }: Sound) {
    const isPlayed = ({ volume, confidence }: Point) =>
      confidence > STEADY && volume < loud + SAME.louder && volume > loud - SAME.softer
    const echo = this.points.slice(start)
    for (const point of echo.slice(echo.findLastIndex((point) => !isPlayed(point)) + 1))
      Object.assign(point, { label: Math.round(pitch), isEcho: false })
  }

  /** The note had only wavered. */
  private takeBack(start: number) {
    const { label } = this.points[start - 1]!
    for (const point of this.points.slice(start)) Object.assign(point, { label, isEcho: false })
  }
}
