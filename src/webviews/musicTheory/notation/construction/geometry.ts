import { LETTERS } from '../../shared/music'

/**
 * Positions on a stave count from its middle line, downwards: a step from a line to the next space is `unit`. Widgets
 * that let the pupil write measure in pixels: a step is half the distance of two lines.
 */
const UNIT = 5

type Sign = 'G' | 'F' | 'C'

/** The note on the middle line. */
function middleNote(sign: Sign, line: number) {
  if (sign === 'G') return 'B4'
  return sign === 'F' ? 'D3' : ['G4', 'E4', 'C4'][line - 1]!
}
const placeOfName = (name: string) => LETTERS.indexOf(name[0]!) + 7 * Number(name.at(-1))

/** Of "E4" and the like; the accidental stands beside the name. */
export const getPositionByNote = (name: string, sign: Sign, line: number, unit = UNIT) =>
  (placeOfName(middleNote(sign, line)) - placeOfName(name)) * unit

export function getNoteByPosition(position: number, sign: Sign, line: number, unit = UNIT) {
  const place = placeOfName(middleNote(sign, line)) - position / unit
  return LETTERS[place % 7]! + Math.floor(place / 7)
}

const CLEFS: Record<string, { sign: Sign; line: number } | undefined> = {
  bass: { sign: 'F', line: 5 },
  alto: { sign: 'C', line: 3 },
  'mezzo-soprano': { sign: 'C', line: 2 },
}
export const getSignLineClef = (clef: string): { sign: Sign; line: number } => CLEFS[clef] ?? { sign: 'G', line: 5 }

/** From the column of a note that the pupil places to the left end of its head, in pixels. */
export const HEAD_LEFT = 15

/** In pixels, of a stave that is drawn at the scale. */
export const linesAt = (scale: number) => ({ lineY: 60 * scale, partH: 10 * scale, half: 5 * scale })

/** The step at a height of the layer, toward the middle line; as its distance from that line, in pixels. */
export function snap(y: number, scale: number) {
  const { lineY, half } = linesAt(scale)
  return half * Math.trunc((y - lineY) / half)
}

/** The step nearest to a finger. */
export function stepAt(y: number, scale: number) {
  const { lineY, half } = linesAt(scale)
  return snap(y + (Math.sign(y - lineY) * half) / 2, scale)
}
