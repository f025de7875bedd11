import { Formatter, GhostNote, ModifierContext, Stave, TickContext, Voice } from 'vexflow/core'
import { signsOf } from '../../shared/music'
import type { StaffPicture } from './drawStaff'
import type { Drawable } from './notes'

/** As long as the notes last. */
export function format(stave: Stave, ...parts: (Drawable[] | undefined)[]) {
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
export function place(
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
  // from 13 notes on there is one place more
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
