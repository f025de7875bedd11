import { deepClone } from '@/data/values'
import { kinds, type TypeCode } from '../../shared/codes'
import type { PaperQuery, Questioninfo, Staff, ToneNote } from '../../shared/records'
import { pickDistinct } from '../../shared/values'

/**
 * What a file of the bank exports under its own name: makes at most so many questions of a type. Those of a mock exam have
 * a score.
 */
export type CreateQuestions = (
  type: TypeCode,
  count: number,
  options?: { score?: number; query?: PaperQuery },
) => Questioninfo[] | Promise<Questioninfo[]>

type Given = Pick<Questioninfo, 'title1' | 'tag1' | 'question' | 'questionAnswer'> & Partial<Questioninfo>

/** A question that nobody has answered yet. It shares nothing with what it was made of. */
export const newQuestion = (type: TypeCode, score: number | undefined, given: Given): Questioninfo =>
  deepClone({
    type,
    tag2: '',
    title2: '',
    title3: '',
    title4: '',
    title5: '',
    score: score ?? 1,
    answer: { content: kinds[type].empty },
    ...given,
  })

/** So many different entries, or all, in random order. */
export const pick = <T>(count: number, list: readonly T[]): T[] =>
  pickDistinct(count, list).map((place) => list[place]!)

/** A treble stave; without notes it is the pupil's to write on. */
export const onStaff = (toneList: ToneNote[], keySignature?: string): { initQuestion: Staff } => ({
  initQuestion: { TimeSignature: '', Clef: 'treble', ...(keySignature && { keySignature }), toneList },
})

/** "#f" and "和声小调", with the accidental apart. */
export const accidentalTitle = (name: string, suffix: string) => ({
  sharp: name.slice(0, -1),
  title: name.slice(-1) + suffix,
})
