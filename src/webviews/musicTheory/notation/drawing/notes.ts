import { Accidental, BarNote, Barline, Beam, Curve, Dot, Fraction, StaveNote, StaveTie, Tuplet } from 'vexflow/core'
import type { Item } from '../../shared/parseNotes'
import type { ToneNote } from '../../shared/records'
import type { StaffPicture } from './drawStaff'

/** Chords that are heard note by note have lengths of their own. */
export const wholeNotes = (chord: ToneNote[]) => chord.map((note) => ({ ...note, duration: '1' }))

export const barLine = () => new BarNote(Barline.type.SINGLE)

export function noteOf(item: ToneNote | ToneNote[], clef?: string) {
  const chord = [item].flat()
  const { duration = '1', point } = chord[0]!
  // the library knows where each rest hangs
  const isRest = String(duration).endsWith('r')
  const keys = isRest ? ['r/4'] : chord.map(({ tone, pitch }) => `${tone}/${pitch}`.toLowerCase())
  const note = new StaveNote({
    clef: clef || 'treble',
    keys,
    duration: valueOf(duration),
    dots: point ? 1 : 0,
    autoStem: true,
  })
  chord.forEach(({ sharp }, i) => {
    // two equal notes share their accidental
    const isTwin = chord.some((other, k) => k < i && keys[k] === keys[i] && other.sharp === sharp)
    if (sharp && !isTwin) note.addModifier(new Accidental(sharp), i)
  })
  if (point) Dot.buildAndAttach([note], { all: true })
  return note
}

/** "5.333333" is a dotted eighth, "2.666666" a dotted quarter. What is only heard has lengths of its own. */
function valueOf(duration: string | number) {
  const text = String(duration)
  if (!text.includes('.')) return text || '1'
  return String(Math.trunc(1.5 * Number(duration) + 0.5))
}

export type Drawable = StaveNote | BarNote

/** From an item that says how many it joins. */
const runs = (items: Item[], drawn: Drawable[], name: 'links' | 'group') =>
  items.flatMap((item, i) => {
    const length = typeof item === 'object' && !Array.isArray(item) && Number(item[name])
    return length ? [drawn.slice(i, i + length) as StaveNote[]] : []
  })
export const tupletsOf = (items: Item[], drawn: Drawable[]) =>
  runs(items, drawn, 'links').map((notes) => new Tuplet(notes))

export function beamsOf({ layout, items = [], time, beats }: StaffPicture, drawn: Drawable[]) {
  if (layout === 'row') return runs(items, drawn, 'group').map((notes) => new Beam(notes))
  const groups = beats?.map((eighths) => new Fraction(eighths, 8)) ?? Beam.getDefaultBeamGroups(time ?? '4/4')
  return Beam.generateBeams(drawn as StaveNote[], { groups })
}

/** A tie joins two heads of the same height, a slur leads from one to the other. */
export const curvesOf = ({ curves = [] }: StaffPicture, drawn: Drawable[]) =>
  curves.map(([from, to]) => {
    const [firstNote, lastNote] = [drawn[from] as StaveNote, drawn[to] as StaveNote]
    return firstNote.getKeys()[0] === lastNote.getKeys()[0]
      ? new StaveTie({ firstNote, lastNote, firstIndexes: [0], lastIndexes: [0] })
      : new Curve(firstNote, lastNote, { xShift: -6 })
  })
