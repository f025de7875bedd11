import type { Answer, Questioninfo, Sharp, Staff, ToneNote } from '../../shared/records'
import { getNoteByPosition, getPositionByNote, getSignLineClef, HEAD_LEFT, linesAt } from './geometry'
import type { NoteMark } from './Marks.vue'

/** A note head on its way to an answer. Steps count from the middle line downwards. */
export interface Head {
  step: number
  sharp: Sharp
}

export function headOf({ tone, pitch, sharp }: ToneNote, clef = 'treble'): Head {
  const { sign, line } = getSignLineClef(clef)
  return { step: getPositionByNote(`${tone}${pitch}`, sign, line, 1), sharp }
}
export function noteOf({ step, sharp }: Head, clef = 'treble'): ToneNote {
  const { sign, line } = getSignLineClef(clef)
  const [tone, pitch] = getNoteByPosition(step, sign, line, 1)
  return { tone: tone!, pitch: pitch!, sharp, duration: '1' }
}
/** The lowest first. Nothing, as long as only the given notes are there. */
export const notesAnswered = (heads: Head[], given: number) =>
  heads.length > given ? [...heads].sort((a, b) => b.step - a.step).map((head) => noteOf(head)) : []

/** The note that the question gives, if it gives one. */
export function givenHead({ question }: Questioninfo): Head | undefined {
  const [note] = (question.initQuestion as Staff).toneList
  return note && headOf(note)
}
/** What the pupil wrote when the question was open before, without the given note. */
export function writtenHeads({ content }: Answer, given?: Head): Head[] {
  const heads = Array.isArray(content) ? (content as ToneNote[]).map((note) => headOf(note)) : []
  const place = heads.findIndex(({ step, sharp }) => step === given?.step && sharp === given.sharp)
  return heads.filter((_, i) => i !== place)
}

/** Half of a head, in units. */
const HALF_HEAD = 7.5
export const middleOf = ({ x }: NoteMark, scale: number) => x - HEAD_LEFT + HALF_HEAD * scale

/** One above the other: heads a step apart stand side by side, accidentals in columns of their own. */
export function stackedMarks(heads: Head[], inHand: number, middle: number, scale = 1.5): NoteMark[] {
  const marks: NoteMark[] = []
  for (const [i, { step, sharp }] of heads.entries()) {
    const isCrowded = heads.some((other, k) => k < i && marks[k]!.x === middle && Math.abs(other.step - step) < 2)
    const signs = marks.filter((mark) => mark.sharp).length
    marks.push({
      x: middle + (isCrowded ? 2 * HALF_HEAD * i * scale : 0),
      y: step * linesAt(scale).half,
      sharp,
      signEnd: middle - HEAD_LEFT - (3 + 12.5 * signs) * scale,
      isEditing: i === inHand,
    })
  }
  return marks
}
