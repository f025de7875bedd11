import type { TakeScore } from '../../../src/engine/judging/takes'
import { TICKS_PER_WHOLE_NOTE } from '../../../src/engine/score/model'
import type { Chance } from './chance'
import type { Home } from './homes'
import { type Asked, askedOf, type Sounding } from './notes'
import type { Orchestra } from './orchestra'
import { type Clicks, record } from './recording'
import { type MadeTake, withPedal } from './take'

/** Times in whole notes; at a piano voice 1 is the right hand, 2 the left one. */
type Written = [place: number, length: number, pitch: number, voice: number]
/** Times in milliseconds; nothing where a note was left out. */
type Played = [start: number, end: number, velocity: number] | null

/** A piece, and when people really played its notes. */
export interface Piece {
  id: string
  instrument: string
  /** Of a bar, and how long one is. */
  beats: number
  beat: number
  notes: Written[]
  takes: { player: string; notes: Played[] }[]
}

const VOICES = { right: 1, left: 2 }
export interface Judging {
  tolerance: number
  /** Only at a piano. */
  hand?: keyof typeof VOICES
  /** After about so many notes another one is played, or none: people like these hardly slip. */
  slips?: number
}

interface Studio {
  orchestra: Orchestra
  clicks: Clicks
  home?: Home
  chance: Chance
}

/** Such a take as a phone hears it that is set to the tempo which its player had as a rule. */
export function playedTake(
  piece: Piece,
  played: Played[],
  { tolerance, hand, slips }: Judging,
  { orchestra, clicks, home = {}, chance }: Studio,
): MadeTake {
  const { notes: written, beats } = piece
  const isOwn = ([, , , voice]: Written) => !hand || voice === VOICES[hand]
  const startOf = (notes: number[]) => Math.min(...notes.map((no) => played[no]?.[0] ?? Infinity))
  const places = [...new Set(written.filter(isOwn).map(([place]) => place))].sort((a, b) => a - b)
  const chords = places.map((place) => ({
    place,
    notes: written.flatMap((note, no) => (isOwn(note) && note[0] === place ? no : [])),
  }))
  const wholeNote = wholeNoteOf(chords.map(({ place, notes }) => ({ place, start: startOf(notes) }))) / 1000
  const { stepQueue, notesOf } = stepsOf(piece, chords)
  const score: TakeScore = {
    wholeNoteDuration: wholeNote,
    durationPerBeat: piece.beat * wholeNote,
    trainStartOffsetTicks: 0,
    stepQueue,
    ...(hand && {
      hasPedal: true,
      otherHand: written.flatMap((note) => (isOwn(note) ? [] : { tick: tickOf(piece, note[0]), halfTone: note[2] })),
    }),
  }

  const steps = askedOf(score, () => false)
  steps.forEach((step, i) => {
    const missing = notesOf[i]!.filter((no) => !played[no]).length
    if (missing) step.mistake = missing === notesOf[i]!.length ? 'left out' : 'lost'
  })
  const changes = slips ? slipsIn(steps, notesOf, slips, chance) : new Map<number, number>()

  const first = startOf(written.flatMap(([place], no) => (place === beginOf(piece) ? no : [])))
  const loudest = Math.max(...played.map((note) => note?.[2] ?? 0))
  const sounding = written.flatMap((note, no): Sounding[] => {
    const [own, by = 0] = [played[no], changes.get(no)]
    if (!own || Number.isNaN(by) || !(isOwn(note) || home.hasBothHands)) return []
    const [start, end, velocity] = own
    return [
      {
        start: (start - first) / 1000,
        length: Math.max(0.05, (end - start) / 1000),
        pitch: note[2] + by,
        slide: { from: 0, seconds: 0 },
        softer: 40 * Math.log10(loudest / velocity),
      },
    ]
  })
  const beat = score.durationPerBeat
  const notes = home.hasPedal ? withPedal(sounding, beats * beat) : sounding
  return { score, tolerance, steps, sound: record({ notes, steps, beat, beats }, orchestra, clicks, home, chance) }
}

const beginOf = ({ notes }: Piece) => Math.min(...notes.map(([place]) => place))
const tickOf = (piece: Piece, place: number) => TICKS_PER_WHOLE_NOTE * (place - beginOf(piece))

/** With a rest wherever nothing is written, and the notes of each step. */
function stepsOf(piece: Piece, chords: { place: number; notes: number[] }[]) {
  const stepQueue: TakeScore['stepQueue'] = []
  const notesOf: number[][] = []
  const add = (place: number, notes: { halfTone: number; realValue: number }[], nos: number[] = []) => {
    const tick = tickOf(piece, place)
    const stepNo = notesOf.push(nos) - 1
    stepQueue.push({ stepNo, tick, notes: notes.map((note, no) => ({ ...note, accidental: 0, no, tick })) })
  }
  let over = beginOf(piece)
  for (const { place, notes } of chords) {
    if (place > over) add(over, [{ halfTone: 0, realValue: place - over }])
    const written = notes.map((no) => piece.notes[no]!)
    add(
      place,
      written.map(([, realValue, halfTone]) => ({ halfTone, realValue })),
      notes,
    )
    over = place + Math.max(...written.map(([, length]) => length))
  }
  return { stepQueue, notesOf }
}

/** By how many semitones some notes are wrong; NaN for those left out. */
function slipsIn(steps: Asked[], notesOf: number[][], every: number, chance: Chance) {
  const changes = new Map<number, number>()
  let last = 0
  steps.forEach((step, i) => {
    if (step.mistake || notesOf[i]!.length !== 1 || i - last < every * chance.between(0.7, 1.3)) return
    last = i
    step.mistake = chance.oneOf(['wrong', 'wrong', 'left out'] as const)
    changes.set(notesOf[i]![0]!, step.mistake === 'wrong' ? chance.oneOf([-2, -1, 1, 2]) : NaN)
  })
  return changes
}

/** What a whole note takes in milliseconds as a rule, from note to note. */
function wholeNoteOf(notes: { place: number; start: number }[]): number {
  const heard = notes.filter(({ start }) => start < Infinity)
  const gaps = heard.slice(1).map(({ place, start }, i) => {
    const length = place - heard[i]!.place
    return { length, wholeNote: (start - heard[i]!.start) / length }
  })
  gaps.sort((a, b) => a.wholeNote - b.wholeNote)
  let left = gaps.reduce((sum, { length }) => sum + length, 0) / 2
  return gaps.find(({ length }) => (left -= length) <= 0)!.wholeNote
}
