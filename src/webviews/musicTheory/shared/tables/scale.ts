import { above, nameOf, signature, signsOf, type Spelled } from '../music'
import { keyNameOf, MAJOR, MINOR } from './keys'

export type ScaleType = '大调' | '自然小调' | '和声小调' | '旋律小调'
export interface Scale {
  /** "#f"; small letters are minor. */
  type1: string
  type2: ScaleType
  keyName: string
  /** As written under the signature. */
  up: string[]
  /** With every accidental written out. */
  upStep: string[]
}

/** Semitones above the tonic. */
const FORMS: Record<ScaleType, number[]> = {
  大调: [0, 2, 4, 5, 7, 9, 11, 12],
  自然小调: [0, 2, 3, 5, 7, 8, 10, 12],
  和声小调: [0, 2, 3, 5, 7, 8, 11, 12],
  旋律小调: [0, 2, 3, 5, 7, 9, 11, 12],
}

export const scale = Object.entries(FORMS).flatMap(([type2, form]) =>
  (type2 === '大调' ? MAJOR : MINOR).flatMap((type1) => scaleOn(type1, type2 as ScaleType, form)),
)

function scaleOn(type1: string, type2: ScaleType, form: number[]): Scale[] {
  const tonic = { tone: type1.slice(-1).toUpperCase(), pitch: '4', sharp: type1.slice(0, -1) }
  const notes = form.map((semitones, steps) => above(tonic, steps, semitones)!)
  // nobody can write a double sharp here
  if (notes.some(({ sharp }) => sharp === '##')) return []
  const signs = signature(signsOf(type1))
  const underSignature = (note: Spelled) =>
    nameOf({ ...note, sharp: note.sharp === (signs[note.tone] ?? '') ? '' : note.sharp || 'n' })
  return [{ type1, type2, keyName: keyNameOf(type1), up: notes.map(underSignature), upStep: notes.map(nameOf) }]
}
