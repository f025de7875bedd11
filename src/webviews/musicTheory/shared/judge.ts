import { signature, signsOf } from './music'
import type { Answer, Questioninfo, ToneNote } from './records'
import type { TypeCode } from './codes'
import { isMeant } from './terms'
import { equalsObj } from './values'

/** An answer as text: "c1#" is a letter, its octave and its accidental. */
export const textOf = ({ content }: Answer) =>
  typeof content === 'object' && content ? Object.values(content).join('') : String(content ?? '')

/** Something was tapped or written. The first of four lines, 0, is an answer. */
export const isAnswered = ({ answer }: Pick<Questioninfo, 'answer'>) => textOf(answer) !== ''

/** Whether the answer is right: for the report, the answer views, the statistics and the book of wrong questions alike. */
export const judgeQuestion = (question: Questioninfo) =>
  isAnswered(question) && (RULES[question.type] ?? isSame)(question.answer, question.questionAnswer)

type Rule = (given: Answer, expected: Answer) => boolean

const isSame: Rule = (given, expected) => equalsObj(given.content, expected.content)

/** Without a signature a natural sign changes nothing. */
const plain = (content: unknown) =>
  (Array.isArray(content) ? (content as ToneNote[]) : []).map((note) => ({
    ...note,
    sharp: note.sharp === 'n' ? '' : note.sharp,
  }))
const isSameMusic: Rule = (given, expected) => equalsObj(plain(given.content), plain(expected.content))

const isListed: Rule = ({ content }, expected) => isMeant(String(content), expected.content as string[])

/** A line at the end is printed anyway. */
const withoutLastLine = (tokens: unknown) =>
  Array.isArray(tokens) && tokens.at(-1) === 'barLine' ? tokens.slice(0, -1) : tokens

const RULES: Partial<Record<TypeCode, Rule>> = {
  noteconstruction: isSameMusic,
  intervalconstruction: isSameMusic,
  chordconstruction: isSameMusic,
  SingalChordConstruction: (given, expected) => checkOctaveToneList(plain(expected.content), plain(given.content)),
  keyinstepconstruction(given, expected) {
    const [note] = plain(given.content)
    return plain(expected.content).some(({ tone, sharp }) => tone === note?.tone && sharp === note.sharp)
  },
  scaleconstruction: isScale,
  musicalNotation: isListed,
  musicalNotationM: isListed,
  signaturePic: ({ content }, expected) =>
    (expected.content as string[]).includes((content as { choice?: string }).choice ?? ''),
  dictatetempo: (given, expected) => equalsObj(withoutLastLine(given.content), withoutLastLine(expected.content)),
}

/** The same notes, perhaps all of them an octave or two higher or lower: so many fit on the stave. */
export function checkOctaveToneList(expected: ToneNote[], given: ToneNote[]) {
  const moved = (octaves: number) =>
    expected.map((note) => ({ ...note, pitch: String(parseInt(String(note.pitch)) + octaves) }))
  return [0, 1, 2, -1, -2].some((octaves) => equalsObj(moved(octaves), given))
}

/**
 * The notes, read under the chosen signature, are the scale asked for, in one of two octaves. The signature is none, the
 * one without signs, or the key's own: "F_Dm" names a major and a minor key.
 */
function isScale({ content, keySignature }: Answer, expected: Answer) {
  const given = content as ToneNote[]
  const scale = (expected.content as { toneList: ToneNote[]; key: string }[]).filter(({ key }) => !key)
  const value = keySignature || 'C_Am'
  if (value !== 'C_Am' && !value.split('_').includes(expected.keySignature!)) return false
  const signs = signature(signsOf(value.split('_')[0]!))
  const read = ({ tone, pitch, sharp }: ToneNote) => ({
    tone,
    pitch: String(pitch),
    sharp: sharp === 'n' ? '' : sharp || signs[tone] || '',
  })
  const written = ({ tone, pitch, sharp }: ToneNote) => ({ tone, pitch: String(pitch), sharp })
  return scale.some(({ toneList }) => equalsObj(toneList.map(written), given.map(read)))
}
