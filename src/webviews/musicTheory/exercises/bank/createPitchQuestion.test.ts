/*
 * Checks both directions of the pitch questions, from note to name and from name to note, against
 * a naming rule of its own. Every name the keys can form is tried on the judge, and so are the
 * near misses of a written note. The last test looks for repeats within a paper and for answers
 * shared between its questions.
 */
import { expect, it } from 'vitest'
import { LETTERS, midiOf } from '../../shared/music'
import type { NoteNameAnswer, Staff, ToneNote } from '../../shared/records'
import { KEYS } from '../../notation/choice/keys'
import { createPitchQuestion } from './createPitchQuestion'
import { isRight, manyQuestions } from './testQuestions'

/** Every note name that the keys can give. */
const [groups, letters, accidentals] = KEYS.pitchIdentify!.map(({ keys }) => ['', ...keys.map(({ value }) => value)])
/**
 * The empty entry at the front of each list means that no key was pressed. Group and accidental
 * may be left out, the letter may not, hence `slice(1)`.
 */
const NAMES: NoteNameAnswer[] = groups!.flatMap((group) =>
  letters!.slice(1).flatMap((keyName) => accidentals!.map((accidental) => ({ keyName, group, accidental }))),
)
/** By its own rule: middle C is c1, the octaves below it c, C. */
const nameOf = ({ tone, pitch, sharp }: ToneNote) => {
  // Pitch 4 becomes group "1" and pitch 3 becomes "", so middle C is "c1" and the B below it "b".
  // This holds from pitch 3 upwards.
  const octave = Number(pitch) - 3
  return { keyName: tone.toLowerCase(), group: octave ? String(octave) : '', accidental: sharp }
}

it('shows readable notes, each of which has exactly one right name', async () => {
  expect(NAMES).toHaveLength(252)
  const wrong = (await manyQuestions('pitchIdentify')).filter((question) => {
    const [note] = (question.question.initQuestion as Staff).toneList
    const right = NAMES.filter((name) => isRight(question, name))
    const key = midiOf(note!)
    // From B flat below middle C, 58, to B5, 83. Names such as #E are left out, since they are
    // another spelling of a plain note.
    const isReadable = key >= 58 && key <= 83 && !['#E', '#B', 'bC', 'bF'].includes(note!.sharp + note!.tone)
    // Comparing as text needs the same order of properties here as in `NAMES`: keyName, group,
    // accidental.
    return !isReadable || JSON.stringify(right) !== JSON.stringify([nameOf(note!)])
  })
  expect(wrong).toEqual([])
})

it('takes the note that was asked for, and no other', async () => {
  const wrong = (await manyQuestions('noteconstruction')).filter((question) => {
    const [note] = question.questionAnswer.content as [ToneNote]
    // Each of these differs from the note in one thing: letter, sign or octave. The note itself
    // turns up among them too and is filtered out, or it would count as a wrong note that was
    // accepted.
    const others = [
      ...[...LETTERS].map((tone) => ({ ...note, tone })),
      ...(['', '#', 'b'] as const).map((sharp) => ({ ...note, sharp })),
      ...['3', '4', '5', '6'].map((pitch) => ({ ...note, pitch })),
    ].filter((other) => JSON.stringify(other) !== JSON.stringify(note))
    const { keyName, group, accidental } = nameOf(note)
    return (
      question.title2 !== accidental + keyName + group ||
      !isRight(question, [note]) ||
      others.some((other) => isRight(question, [other]))
    )
  })
  expect(wrong).toEqual([])
})

it('asks for nothing twice in a paper, and each question is answered by itself', async () => {
  const [first, ...others] = await createPitchQuestion('pitchIdentify', 15)
  expect(new Set([first, ...others].map((question) => JSON.stringify(question))).size).toBe(15)
  ;(first!.answer.content as unknown[]).push('answered')
  expect(others.map(({ answer }) => answer.content)).toEqual(others.map(() => []))
})
