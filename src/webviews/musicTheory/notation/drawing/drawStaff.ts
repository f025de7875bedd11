import {
  Accidental,
  BarNote,
  Barline,
  Beam,
  Curve,
  Dot,
  Formatter,
  Fraction,
  GhostNote,
  MetricsDefaults,
  ModifierContext,
  Renderer,
  Stave,
  StaveConnector,
  StaveNote,
  StaveTie,
  TickContext,
  Tuplet,
  VexFlow,
  Voice,
} from 'vexflow/core'
import { signsOf } from '../../shared/music'
import type { ToneNote } from '../../shared/records'
import type { Item } from '../../shared/parseNotes'

/** What the pupil wrote, or is writing. */
const ACCENT = '#61c8e8'

/**
 * `sequence`: evenly spaced. `column`: all at one place. `chord`: one whole note. `row`: each item takes the units that
 * `room` gives it. `music`: spaced by its lengths.
 */
export type Layout = 'sequence' | 'column' | 'chord' | 'row' | 'music'

export interface StaffPicture {
  /** Without one when it is ''. */
  clef?: string
  time?: string
  /** As the library spells it: "Bb", "F#m". */
  key?: string
  /** With a final bar line, or a single one. */
  end?: boolean | 'single'
  items?: Item[]
  layout?: Layout
  room?: (item: Item) => number
  /** `row`: spread over the whole stave. */
  isSpread?: boolean
  /** Places of the items, or of the notes of the chord, that stand out. Of a chord among others: item and note. */
  accent?: (number | [item: number, note: number])[]
  /** `music`: ties and slurs, from item to item. */
  curves?: [from: number, to: number][]
  /** `music`: how many eighths each beam joins, when the time signature doesn't say so. */
  beats?: number[]
  /** `music`: what the left hand plays, on a stave of its own below. */
  lower?: Item[]
  /** Notes alone, without stave and clef. */
  isBare?: boolean
  /** Pixels of a unit; the lines are 10 units apart, the middle one is 60 below the top. */
  scale?: number
  /** In pixels. */
  height?: number
}
export interface Point {
  x: number
  y: number
}
/** Where things stand, in pixels: nobody has to know how wide a clef is. */
export interface Drawn {
  /** Where notes begin, behind clef and signatures. */
  start: number
  /** The left end of each item. */
  columns: number[]
  /** The left end and the middle of each note head. */
  heads: Point[]
}

VexFlow.setFonts('Leland')
MetricsDefaults.Stave!.strokeStyle = MetricsDefaults.Stem!.strokeStyle = 'currentColor'

export function drawStaff(host: HTMLDivElement, picture: StaffPicture): Drawn {
  const { items = [], layout = 'sequence', accent = [], scale = 1.5, height = 200 } = picture
  host.replaceChildren()
  const context = new Renderer(host, Renderer.Backends.SVG).resize(host.clientWidth, height).getContext()
  context.scale(scale, scale).setFillStyle('currentColor').setStrokeStyle('currentColor')
  const stave = staveOf(picture, host.clientWidth / scale).setContext(context)
  const below = picture.lower && staveBelow(picture, stave)
  stave.drawWithStyle()
  const start = stave.getNoteStartX() * scale
  if (!items.length) return { start, columns: [], heads: [] }

  const chord = layout === 'chord' ? noteOf(wholeNotes(items as ToneNote[]), picture.clef) : undefined
  const drawn = chord ? [chord] : items.map((item) => (item === 'barLine' ? barLine() : noteOf(item, picture.clef)))
  const style = { fillStyle: ACCENT, strokeStyle: ACCENT }
  for (const place of accent) {
    if (Array.isArray(place)) (drawn[place[0]] as StaveNote).setKeyStyle(place[1], style)
    else if (chord) chord.setKeyStyle(place, style)
    else drawn[place]!.setStyle(style)
  }
  chord?.setCenterAlignment(true)
  const lines = [...tupletsOf(items, drawn), ...beamsOf(picture, drawn), ...curvesOf(picture, drawn)]

  if (chord || layout === 'music') format(stave, drawn, below?.notes)
  else place(drawn, picture, host.clientWidth / scale, stave.getNoteEndX() - stave.getNoteStartX())
  for (const note of drawn) note.setStave(stave).setContext(context).drawWithStyle()
  for (const note of below?.notes ?? []) note.setStave(below!.stave).setContext(context).drawWithStyle()
  for (const line of lines) line.setContext(context).drawWithStyle()
  return {
    start,
    columns: drawn.map((note) => note.getAbsoluteX() * scale),
    heads: drawn
      .flatMap((note) => (note instanceof StaveNote ? note.noteHeads : []))
      .map((head) => ({ x: head.getAbsoluteX() * scale, y: head.getY() * scale })),
  }
}

/** From a stave to the one below it. */
const BELOW = 90
/** Room for the brace that joins them. */
const BRACE = 16

function staveOf({ clef = 'treble', time, key = 'C', end, isBare, lower }: StaffPicture, width: number, top = 0) {
  const left = lower ? BRACE : 0
  // a bar line is drawn behind the end, and the width is a rounded one
  const stave = new Stave(left, top, width - left - (end ? 2 : 0), { leftBar: false })
  stave.setDefaultLedgerLineStyle({ strokeStyle: 'currentColor', lineWidth: 1 })
  stave.setEndBarType(end ? (end === 'single' ? Barline.type.SINGLE : Barline.type.END) : Barline.type.NONE)
  if (isBare) stave.setConfigForLines(Array.from({ length: 5 }, () => ({ visible: false })))
  else if (clef) stave.addClef(clef).addKeySignature(key)
  if (time) stave.addTimeSignature(time)
  // else the first note stands at the edge
  else if (!clef) stave.setNoteStartX(left + 18)
  return stave
}

/** The left hand, whose notes stand below those of the right one. */
function staveBelow(picture: StaffPicture, above: Stave) {
  const stave = staveOf({ ...picture, clef: 'bass' }, above.getX() + above.getWidth(), BELOW)
  stave.setContext(above.checkContext())
  const start = Math.max(above.getNoteStartX(), stave.getNoteStartX())
  above.setNoteStartX(start)
  stave.setNoteStartX(start).drawWithStyle()
  for (const type of ['brace', 'singleLeft'] as const)
    new StaveConnector(above, stave).setType(type).setContext(above.checkContext()).drawWithStyle()
  return { stave, notes: picture.lower!.map((item) => (item === 'barLine' ? barLine() : noteOf(item, 'bass'))) }
}

/** Chords that are heard note by note have lengths of their own. */
const wholeNotes = (chord: ToneNote[]) => chord.map((note) => ({ ...note, duration: '1' }))

const barLine = () => new BarNote(Barline.type.SINGLE)

function noteOf(item: ToneNote | ToneNote[], clef?: string) {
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

type Drawable = StaveNote | BarNote

/** From an item that says how many it joins. */
const runs = (items: Item[], drawn: Drawable[], name: 'links' | 'group') =>
  items.flatMap((item, i) => {
    const length = typeof item === 'object' && !Array.isArray(item) && Number(item[name])
    return length ? [drawn.slice(i, i + length) as StaveNote[]] : []
  })
const tupletsOf = (items: Item[], drawn: Drawable[]) => runs(items, drawn, 'links').map((notes) => new Tuplet(notes))

function beamsOf({ layout, items = [], time, beats }: StaffPicture, drawn: Drawable[]) {
  if (layout === 'row') return runs(items, drawn, 'group').map((notes) => new Beam(notes))
  const groups = beats?.map((eighths) => new Fraction(eighths, 8)) ?? Beam.getDefaultBeamGroups(time ?? '4/4')
  return Beam.generateBeams(drawn as StaveNote[], { groups })
}

/** A tie joins two heads of the same height, a slur leads from one to the other. */
const curvesOf = ({ curves = [] }: StaffPicture, drawn: Drawable[]) =>
  curves.map(([from, to]) => {
    const [firstNote, lastNote] = [drawn[from] as StaveNote, drawn[to] as StaveNote]
    return firstNote.getKeys()[0] === lastNote.getKeys()[0]
      ? new StaveTie({ firstNote, lastNote, firstIndexes: [0], lastIndexes: [0] })
      : new Curve(firstNote, lastNote, { xShift: -6 })
  })

function format(stave: Stave, ...parts: (Drawable[] | undefined)[]) {
  const formatter = new Formatter()
  const voices = parts.flatMap((notes) => {
    if (!notes) return []
    // the last of several has its room too
    const room = notes.length > 1 ? [new GhostNote({ duration: notes.at(-1)!.getDuration() || '4' })] : []
    return [new Voice().setStrict(false).addTickables([...notes, ...room])]
  })
  for (const voice of voices) formatter.joinVoices([voice])
  formatter.format(voices, stave.getNoteEndX() - stave.getNoteStartX() - 10)
}

/** At places of our own. */
function place(
  notes: Drawable[],
  { layout, items = [], room, isSpread, isBare, time, key = 'C', scale = 1.5 }: StaffPicture,
  width: number,
  space: number,
) {
  const places = notes.map((note) => {
    const context = new TickContext()
    context.addTickable(note.addToModifierContext(new ModifierContext())).preFormat()
    return context
  })
  const step = (width - 40 - widthOfKey(key) - (time ? WIDTH_OF_TIME : 0)) / Math.trunc(1.08 * items.length)
  const rooms = items.map((item) => room?.(item) ?? step)
  // a long row moves together
  const fit = (isSpread ? space - BEFORE_END : space) / rooms.reduce((sum, one) => sum + one, 0)
  const part = room && !isBare && (isSpread || fit < 1) ? fit : 1
  // in the middle, behind the clef
  const column = width / 2 - (scale === 1 ? 40 : 50)
  // an accidental ahead of the first note would touch the clef
  let x = layout === 'column' ? column : places[0]!.getMetrics().modLeftPx
  places.forEach((place, i) => {
    place.setX(x)
    if (layout !== 'column') x += rooms[i]! * part
  })
}

const WIDTH_OF_TIME = 30
/** From the last note's room to the bar line at the end. */
const BEFORE_END = 14
const widthOfKey = (key: string) => signsOf(key) && 20 + 10 * Math.abs(signsOf(key))
