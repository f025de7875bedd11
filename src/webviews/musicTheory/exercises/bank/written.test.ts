/*
 * Tests the questions whose answer is written on the stave. The stored answer is first checked
 * against the title, then handed to the judge as it is, with one note changed, and moved as a
 * whole by octaves. Chords of a key are also compared with spelled examples, and scales have tests
 * of their own because they accept several forms of answer.
 */
import { expect, it } from 'vitest'
import type { TypeCode } from '../../shared/codes'
import { intervalName, LETTERS, placeOf } from '../../shared/music'
import type { Questioninfo, Sharp, ToneNote } from '../../shared/records'
import { chordName, isRight, manyQuestions } from './testQuestions'

/**
 * Holds where the stored answer is a plain list of notes; for scaleconstruction it is a list of
 * accepted forms, which the last two tests read themselves.
 */
const notesOf = ({ questionAnswer }: Questioninfo) => questionAnswer.content as ToneNote[]
const SHARPS: Sharp[] = ['', '#', 'b']

/** The same notes with one of them changed. */
const spoilt = (notes: ToneNote[], change: (note: ToneNote) => ToneNote[]) =>
  notes.flatMap((note, place) => change(note).map((other) => notes.with(place, other)))
const otherLetters = (note: ToneNote) =>
  [...LETTERS].filter((tone) => tone !== note.tone).map((tone) => ({ ...note, tone }))
/**
 * A note with one of the three signs has two wrong neighbours, any other note has three.
 */
const otherSharps = (note: ToneNote) =>
  SHARPS.filter((sharp) => sharp !== note.sharp).map((sharp) => ({ ...note, sharp }))
/**
 * The pitch may be text, so it is made a number before adding: "4" and 1 must give "5", not "41".
 */
const moved = (note: ToneNote, octaves: number) => ({ ...note, pitch: String(Number(note.pitch) + octaves) })
const otherOctaves = (note: ToneNote) => [moved(note, 1), moved(note, -1)]

const KEYS: Record<string, string> = { 自然大: '大调', 自然小: '自然小调', 和小: '和声小调' }

// The function in each row checks the stored answer against the title. For keyinstepconstruction
// it checks only that the title names a known kind of key.
it.each<[TypeCode, isAsked: (question: Questioninfo) => boolean]>([
  ['intervalconstruction', (asked) => intervalName(notesOf(asked)[0]!, notesOf(asked)[1]!) === asked.title2],
  ['chordconstruction', (asked) => chordName(notesOf(asked)) === asked.title2],
  [
    'SingalChordConstruction',
    ({ title2, ...asked }) => {
      // The digits behind the numeral give the inversion: Ⅴ46 must be a 四六 chord, and Ⅴ alone a 三.
      // Cutting off the first character of the chord name leaves the quality out.
      const [, figure = ''] = /[Ⅰ-Ⅶ](\d*)$/.exec(title2)!
      return chordName(notesOf(asked as Questioninfo)).slice(1) === { '': '三', 6: '六', 46: '四六' }[figure]
    },
  ],
  ['keyinstepconstruction', ({ title2 }) => Object.keys(KEYS).some((key) => title2.split(':')[0]!.endsWith(key))],
])('%s: takes what was asked for, and nothing near it', async (type, isAsked) => {
  const wrong = (await manyQuestions(type)).filter((question) => {
    const notes = notesOf(question)
    const octaves = spoilt(notes, otherOctaves)
    const near = [...spoilt(notes, otherLetters), ...spoilt(notes, otherSharps)]
    // A single note in another octave is not counted as an error for keyinstepconstruction.
    if (type !== 'keyinstepconstruction') near.push(...octaves)
    const isMovable = ['SingalChordConstruction', 'keyinstepconstruction'].includes(type)
    // Moving all notes by one or two octaves has to be accepted in all four cases for the movable
    // types, and in none for the others.
    const all = [1, -1, 2, -2].map((by) =>
      isRight(
        question,
        notes.map((note) => moved(note, by)),
      ),
    )
    return (
      !isAsked(question) ||
      !isRight(question, notes) ||
      near.some((answer) => isRight(question, answer)) ||
      all.some((is) => is !== isMovable)
    )
  })
  expect(wrong.slice(0, 1)).toEqual([])
})

/**
 * Collected once and shared by the six cases below.
 */
const chords = manyQuestions('SingalChordConstruction')
it.each([
  ['C自然大', 'Ⅴ', '原位和弦', 'G4 B4 D5'],
  ['C自然大', 'Ⅴ', '六和弦', 'B3 D4 G4'],
  ['C自然大', 'Ⅴ', '四六和弦', 'D4 G4 B4'],
  ['C自然大', 'Ⅰ', '六和弦', 'E3 G3 C4'],
  ['a和小', 'Ⅴ', '原位和弦', 'E5 #G5 B5'],
  ['a和小', 'Ⅲ', '四六和弦', '#G4 C5 E5'],
])('the chord %s:%s as %s is %s', async (tag1, tag3, tag2, names) => {
  const found = (await chords).find((one) => one.tag1 === tag1 && one.tag2 === tag2 && one.tag3 === tag3)!
  expect(
    notesOf(found)
      .map(({ sharp, tone, pitch }) => sharp + tone + pitch)
      .join(' '),
  ).toBe(names)
})

it('scaleconstruction: takes a scale in every octave that can be written, from F3 to E6', async () => {
  const wrong = (await manyQuestions('scaleconstruction')).filter((question) => {
    const [, , { toneList }] = question.questionAnswer.content as [unknown, unknown, { toneList: ToneNote[] }]
    const octaves = [-2, -1, 0, 1, 2].map((by) => toneList.map((note) => moved(note, by)))
    return octaves.some((notes) => {
      // Only the outer notes are compared, as the scale rises from the first to the eighth. One
      // from C4 to C5 can move up to C5 and C6, but neither down to C3 nor up to C7.
      const isWritable =
        placeOf(notes[0]!) >= placeOf({ tone: 'F', pitch: 3 }) && placeOf(notes[7]!) <= placeOf({ tone: 'E', pitch: 6 })
      return isRight(question, notes) !== isWritable
    })
  })
  expect(wrong.slice(0, 1)).toEqual([])
})

it('scaleconstruction: takes a scale with its signature or written out, and nothing near it', async () => {
  const wrong = (await manyQuestions('scaleconstruction')).filter((question) => {
    const accepted = question.questionAnswer.content as { toneList: ToneNote[]; key: string }[]
    // The third form carries its own accidentals, so its spoilt copies are judged without a
    // signature. The four forms themselves are each judged with their key.
    const [, , writtenOut] = accepted
    return (
      accepted.length !== 4 ||
      accepted.some(({ toneList, key }) => !isRight(question, toneList, key)) ||
      [otherLetters, otherSharps, otherOctaves].some((change) =>
        spoilt(writtenOut!.toneList, change).some((answer) => isRight(question, answer)),
      )
    )
  })
  expect(wrong.slice(0, 1)).toEqual([])
})
