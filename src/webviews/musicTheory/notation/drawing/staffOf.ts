import type { TypeCode } from '../../shared/codes'
import type { Staff } from '../../shared/records'
import type { Layout, StaffPicture } from './drawStaff'

const LAYOUTS: Partial<Record<TypeCode, Layout>> = {
  pitchIdentify: 'column',
  intervaIdentify: 'chord',
  chordIdentify: 'chord',
}

/** The stave of a question whose notes are to be named. */
export const staffOf = (type: TypeCode, { Clef, TimeSignature, keySignature, toneList }: Staff): StaffPicture => ({
  clef: Clef,
  time: TimeSignature,
  key: keySignature,
  items: toneList,
  layout: LAYOUTS[type] ?? 'sequence',
  // eight notes need the room
  ...(type === 'scaleIdentify' && { scale: 1, height: 130 }),
})
