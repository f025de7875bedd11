import { Barline, MetricsDefaults, Renderer, Stave, StaveConnector, StaveNote, VexFlow } from 'vexflow/core'
import type { Item } from '../../shared/parseNotes'
import type { ToneNote } from '../../shared/records'
import { barLine, beamsOf, curvesOf, noteOf, tupletsOf, wholeNotes } from './notes'
import { format, place } from './spacing'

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
  /** Of the stave. */
  width: number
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
  const places = { width: host.clientWidth, start: stave.getNoteStartX() * scale }
  if (!items.length) return { ...places, columns: [], heads: [] }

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
    ...places,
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
