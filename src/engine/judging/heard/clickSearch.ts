import { CLICK_PITCHES } from '@/data/clicks'
import type { Sound } from './sound'
import { PITCHED } from '../pitch'

/** Frames in which a click is heard with its pitch. */
const RINGS = 2
/** In dB; nobody knows how loud a click is. */
const SHARP = 10
/** Seconds that a sound may take from the phone's speaker through its microphone. */
const SLOWEST = 0.35

/** When the third click can come, in seconds from the first frame. */
interface Window {
  earliest: number
  latest: number
  /** How sure three clicks have to be; three sharp changes alone make 1.5. */
  enough: number
  /** The first three will do. */
  isHasty?: true
}

/**
 * Where frames start half a beat before the first of the three. No sound is heard before it was made; on a busy page the
 * frames may start late, but the click before must not count.
 */
export const countedIn = (beat: number): Window => ({
  earliest: Math.min(2.5 * beat - 0.03, 1.5 * beat + SLOWEST),
  latest: 2.5 * beat + Math.max(0.5 * beat, 0.3),
  // a word may hide one, but three words a beat apart are none: with a headset nothing else is heard
  enough: 2,
})
/** Where nobody knows when they start. */
export const anywhere = (beat: number): Window => ({ earliest: 2.1 * beat, latest: 5, enough: 1.5, isHasty: true })

/** Looks for three clicks, one beat apart. People talk while they are counted in, so the surest three count. */
export class ClickSearch {
  isOver = false
  private heard: Sound[] = []
  private best = { time: -1, sureness: 0 }

  constructor(
    private beat: number,
    private window: Window,
  ) {}

  /** Answers when the third click came, as soon as that is certain. */
  add(sound: Sound): number | undefined {
    if (this.isOver) return
    this.heard.push(sound)
    const { earliest, latest, enough, isHasty } = this.window
    const third = this.heard.length - RINGS
    const passed = third < 0 ? 0 : this.heard[third]!.time - this.heard[0]!.time
    if (passed < earliest) return
    if (passed <= latest) this.weigh(third)
    const isFound = this.best.sureness >= enough
    this.isOver = passed > latest || (Boolean(isHasty) && isFound)
    return this.isOver && isFound ? this.best.time : undefined
  }

  private weigh(third: number) {
    const { time } = this.heard[third]!
    // a beat is no whole number of frames
    const before = [1, 2].map((beats) => {
      const start = this.firstAfter(time - beats * this.beat, third)
      return Math.max(this.clickAt(start - 1), this.clickAt(start))
    })
    const sureness = this.clickAt(third) + before[0]! + before[1]!
    if (sureness > this.best.sureness) this.best = { time, sureness }
  }

  private firstAfter(time: number, newest: number): number {
    let i = newest
    while (i > 0 && this.heard[i - 1]!.time > time) i--
    return i
  }

  /** 0.5 for a sharp change of volume, and up to 1.5 for the sound of a click. */
  private clickAt(start: number): number {
    if (start < 2) return 0
    const [before, last, now] = this.heard.slice(start - 2, start + 1).map(({ volume }) => volume)
    const change = Math.min(1, Math.max(0, now! - Math.min(before!, last!)) / SHARP)
    const ring = Math.max(...this.heard.slice(start, start + RINGS).map(likeClick))
    return change * (0.5 + 1.5 * ring)
  }
}

const likeClick = ({ pitch, confidence }: Sound) =>
  confidence > PITCHED && CLICK_PITCHES.some((click) => Math.abs(pitch - click) < 0.3) ? confidence : 0
