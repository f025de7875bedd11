import {
  Accidental,
  BarNote,
  Barline,
  Beam,
  Dot,
  Formatter,
  MetricsDefaults,
  ModifierContext,
  Renderer,
  Stave,
  StaveNote,
  TickContext,
  Tuplet,
  VexFlow,
  Voice,
} from 'vexflow/core'
import { signsOf } from '../../shared/music'
import type { ToneNote } from '../../shared/records'
import type { Item } from './parseNotes'

/** What the pupil wrote, or is writing. */
export const ACCENT = '#61c8e8'

/**
 * `sequence`: evenly spaced. `column`: all at one place. `chord`: one whole note. `row`: each item takes the units that
 * `room` gives it. `music`: spaced by its lengths.
 */
export type Layout = 'sequence' | 'column' | 'chord' | 'row' | 'music'

export interface StaffPicture {
  clef?: string
  time?: string
  /** As the library spells it: "Bb", "F#m". */
  key?: string
  /** With a final bar line. */
  end?: boolean
  items?: Item[]
  layout?: Layout
  room?: (item: Item) => number
  /** Places of the items, or of the notes of the chord, that stand out. */
  accent?: number[]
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
  stave.drawWithStyle()
  if (!items.length) return { columns: [], heads: [] }

  const chord = layout === 'chord' ? noteOf(items as ToneNote[], picture.clef) : undefined
  const drawn = chord ? [chord] : items.map((item) => (item === 'barLine' ? barLine() : noteOf(item, picture.clef)))
  const style = { fillStyle: ACCENT, strokeStyle: ACCENT }
  for (const place of accent) {
    if (chord) chord.setKeyStyle(place, style)
    else drawn[place]!.setStyle(style)
  }
  chord?.setCenterAlignment(true)
  const lines = [...tupletsOf(items, drawn), ...beamsOf(picture, drawn)]

  if (chord || layout === 'music') format(drawn, stave)
  else place(drawn, picture, host.clientWidth / scale)
  for (const note of drawn) note.setStave(stave).setContext(context).drawWithStyle()
  for (const line of lines) line.setContext(context).drawWithStyle()
  return {
    columns: drawn.map((note) => note.getAbsoluteX() * scale),
    heads: drawn
      .flatMap((note) => (note instanceof StaveNote ? note.noteHeads : []))
      .map((head) => ({ x: head.getAbsoluteX() * scale, y: head.getY() * scale })),
  }
}

function staveOf({ clef = 'treble', time, key = 'C', end, isBare }: StaffPicture, width: number) {
  const stave = new Stave(0, 0, width, { leftBar: false })
  stave.setDefaultLedgerLineStyle({ strokeStyle: 'currentColor', lineWidth: 1 })
  stave.setEndBarType(end ? Barline.type.END : Barline.type.NONE)
  if (isBare) stave.setConfigForLines(Array.from({ length: 5 }, () => ({ visible: false })))
  else stave.addClef(clef).addKeySignature(key)
  if (time) stave.addTimeSignature(time)
  return stave
}

const barLine = () => new BarNote(Barline.type.SINGLE)

function noteOf(item: ToneNote | ToneNote[], clef = 'treble') {
  const chord = [item].flat()
  const { duration = '1', point } = chord[0]!
  const keys = chord.map(({ tone, pitch }) => `${tone}/${pitch}`.toLowerCase())
  const note = new StaveNote({ clef, keys, duration: valueOf(duration), dots: point ? 1 : 0, autoStem: true })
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

function beamsOf({ layout, items = [], time }: StaffPicture, drawn: Drawable[]) {
  if (layout === 'row') return runs(items, drawn, 'group').map((notes) => new Beam(notes))
  return Beam.generateBeams(drawn as StaveNote[], { groups: Beam.getDefaultBeamGroups(time ?? '4/4') })
}

function format(notes: Drawable[], stave: Stave) {
  const voice = new Voice().setStrict(false).addTickables(notes)
  new Formatter().joinVoices([voice]).format([voice], stave.getNoteEndX() - stave.getNoteStartX() - 24)
}

/** At places of our own. */
function place(notes: Drawable[], { layout, items = [], room, key = 'C', scale = 1.5 }: StaffPicture, width: number) {
  const places = notes.map((note) => {
    const context = new TickContext()
    context.addTickable(note.addToModifierContext(new ModifierContext())).preFormat()
    return context
  })
  const step = (width - 40 - widthOfKey(key)) / Math.trunc(1.08 * items.length)
  const column = scale === 1 ? width / 2 - 40 : width / 3 - 50
  // an accidental ahead of the first note would touch the clef
  let x = layout === 'column' ? column : places[0]!.getMetrics().modLeftPx
  places.forEach((place, i) => {
    place.setX(x)
    if (layout !== 'column') x += room?.(items[i]!) ?? step
  })
}

const widthOfKey = (key: string) => signsOf(key) && 20 + 10 * Math.abs(signsOf(key))
