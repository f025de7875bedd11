import type { TypeCode } from './codes'
import { parseNoteName } from './music'
import type { Answer, Questioninfo } from './records'

const notes = (names: string) => names.split(' ').map((name) => ({ ...parseNoteName(name), duration: '1' }))
const question = (type: TypeCode, questionAnswer: Answer, answer: Answer) =>
  // as it comes back from the store
  JSON.parse(JSON.stringify({ type, questionAnswer, answer })) as Questioninfo

/** C大调, as the question lists what it accepts. */
const scale = (up: string, upStep: string, keySignature: string): Answer => ({
  keySignature,
  content: [
    { toneList: notes(up), key: keySignature },
    { toneList: notes(upStep), key: '' },
    { toneList: notes(upStep.replace(/\d/g, (octave) => `${Number(octave) + 1}`)), key: '' },
  ],
})
const A_MAJOR = scale('A4 B4 C5 D5 E5 F5 G5 A5', 'A4 B4 #C5 D5 E5 #F5 #G5 A5', 'A')
const PLAIN_A = 'A4 B4 C5 D5 E5 F5 G5 A5'
const choice = { choice: 'B', content: 'b.png' }

const triad = notes('C4 E4 G4')
const rows: [what: string, type: TypeCode, expected: Answer, given: Answer, isRight: boolean][] = [
  ['♮ without a signature', 'noteconstruction', { content: notes('C4') }, { content: notes('nC4') }, true],
  ['another octave', 'noteconstruction', { content: notes('C4') }, { content: notes('C5') }, false],
  ['an interval with ♮', 'intervalconstruction', { content: notes('C4 E4') }, { content: notes('C4 nE4') }, true],
  ['a degree in another octave', 'keyinstepconstruction', { content: notes('#F4') }, { content: notes('#F5') }, true],
  ['a degree without its sharp', 'keyinstepconstruction', { content: notes('#F4') }, { content: notes('F4') }, false],
  ['a chord as it is', 'SingalChordConstruction', { content: triad }, { content: triad }, true],
  ['an octave up', 'SingalChordConstruction', { content: triad }, { content: notes('C5 E5 G5') }, true],
  ['two octaves up', 'SingalChordConstruction', { content: notes('C3 E3 G3') }, { content: notes('C5 E5 G5') }, true],
  [
    'three octaves up',
    'SingalChordConstruction',
    { content: notes('C3 E3 G3') },
    { content: notes('C6 E6 G6') },
    false,
  ],
  [
    'two octaves down',
    'SingalChordConstruction',
    { content: notes('A5 C6 bE6') },
    { content: notes('A3 C4 bE4') },
    true,
  ],
  ['a picture by its letter', 'signaturePic', { content: ['B'] }, { content: choice }, true],
  ['another picture', 'signaturePic', { content: ['A'] }, { content: choice }, false],
  ['a term with a full stop', 'musicalNotation', { content: ['行板'] }, { content: ' 行板。' }, true],
  ['a term in wide letters', 'musicalNotationM', { content: ['solo'] }, { content: 'ＳＯＬＯ' }, true],
  ['half a term', 'musicalNotation', { content: ['小快板'] }, { content: '快板' }, false],
  ['a closing bar line', 'dictatetempo', { content: ['4', '8', '8'] }, { content: ['4', '8', '8', 'barLine'] }, true],
  ['a bar line inside', 'dictatetempo', { content: ['4', '8', '8'] }, { content: ['4', 'barLine', '8', '8'] }, false],
  ['the first of four lines', 'listendictatetempochoice', { content: 0 }, { content: 0 }, true],
  ['the wrong side', 'compareintervaIdentify', { content: 'A' }, { content: 'B' }, false],
  ['a scale under its key', 'scaleconstruction', A_MAJOR, { content: notes(PLAIN_A), keySignature: 'A_F#m' }, true],
  ['a scale written out', 'scaleconstruction', A_MAJOR, { content: notes('A5 B5 #C6 D6 E6 #F6 #G6 A6') }, true],
  ['a scale without its sharps', 'scaleconstruction', A_MAJOR, { content: notes(PLAIN_A) }, false],
  ['a foreign key', 'scaleconstruction', A_MAJOR, { content: notes(PLAIN_A), keySignature: 'Ab_Fm' }, false],
  [
    'a foreign key that is mended note by note',
    'scaleconstruction',
    A_MAJOR,
    { content: notes('nA4 nB4 #C5 nD5 nE5 #F5 #G5 nA5'), keySignature: 'Ab_Fm' },
    false,
  ],
  ['nothing', 'pitchIdentify', { content: { keyName: 'c' } }, { content: { keyName: '', group: '' } }, false],
]

/** What pupils answer, and whether it is right. */
export const ANSWERS = rows.map(
  ([what, type, expected, given, isRight]) => [what, question(type, expected, given), isRight] as const,
)
