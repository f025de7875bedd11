/*
 * Draws many questions of the kinds with fixed choices or fixed answers and checks them against
 * music theory worked out here from the melodies, scales and modes. What the judge accepts through
 * `isRight` has to agree with that separate reckoning. Melodies and modes are also checked by
 * themselves, since a bar of the wrong length or two modes that sound alike would make a question
 * ambiguous.
 */
import { expect, it } from 'vitest'
import type { TypeCode } from '../../shared/codes'
import { midiOf, nameOf, parseNoteName, signature, signsOf } from '../../shared/music'
import type { Options, ToneNote } from '../../shared/records'
import { parseNotes } from '../../shared/parseNotes'
import { isRight, manyQuestions, remembered } from './testQuestions'
import { melodyOf, tonalityKeys, tonicOf, type Melody } from '../../shared/tables/melodies'
import { modeOn, pentatonic } from '../../shared/tables/pentatonic'
import { scale } from '../../shared/tables/scale'

const barsOf = ({ notes }: Melody) => notes.split('|').map((bar) => parseNotes(bar) as ToneNote[])
/** As part of a whole note. */
const lengthOf = (bar: ToneNote[]) =>
  bar.reduce((sum, { duration, point }) => sum + (point ? 1.5 : 1) / Number(duration), 0)
/**
 * "6/8" gives 0.75, as do two dotted quarters in `lengthOf`: 1.5 / 4 + 1.5 / 4. Lengths that are
 * halves of halves add up without rounding, so `===` can compare them.
 */
const valueOf = (time: string) => {
  const [beats, unit] = time.split('/').map(Number)
  return beats! / unit!
}

it.each<[TypeCode, isIt: (choice: string, melody: Melody) => boolean]>([
  ['recognitionbeat', (time, melody) => barsOf(melody).every((bar) => lengthOf(bar) === valueOf(time))],
  ['tonalityAnalysis', isInKey],
])('%s: of four choices only the right one fits the melody', async (type, isIt) => {
  const fits = remembered((choice, title3) => isIt(choice, melodyOf(title3)))
  const wrong = (await manyQuestions(type)).filter((question) => {
    const choices = question.question.initQuestion as string[]
    const right = choices.filter((choice) => isRight(question, choice))
    const fitting = choices.filter((choice) => fits(choice, question.title3))
    // A question is wrong when a choice is repeated, when not exactly one is accepted, or when the
    // accepted one isn't the only one that fits. Times of equal value, such as 2/4 and 4/8, would
    // both fit and so may not stand side by side.
    return new Set(choices).size !== 4 || right.length !== 1 || right.join() !== fitting.join()
  })
  // One failing question is enough to show; the rest would only swell the message.
  expect(wrong.slice(0, 1)).toEqual([])
})

/** It ends on the tonic and has only notes of the key, up or down. */
function isInKey(key: string, { key: keyName, notes }: Melody) {
  const tonic = tonicOf(key)
  // The natural minor on the tonic is let in beside the scale the key is named for, so a melody
  // may use both the raised and the plain degrees.
  const scales = scale.filter(({ type1, type2 }) => type1 === tonic && (type2 === '自然小调' || key.endsWith(type2)))
  // ♯g和声小调 has a double sharp, which nobody is asked to write
  const allowed = [...scales.flatMap(({ upStep }) => upStep), ...(key === '♯g和声小调' ? ['##F5'] : [])]
  const signs = signature(signsOf(keyName))
  // What is written at the note goes before the signature, and a natural cancels it: with F sharp
  // in the signature, a bare F reads "#F" and an F with "n" reads "F".
  const read = (parseNotes(notes).filter((item) => item !== 'barLine') as ToneNote[]).map(({ tone, sharp }) =>
    sharp === 'n' ? tone : (sharp || signs[tone] || '') + tone,
  )
  // Octaves are cut off, "##F5" to "##F", because a melody may lie anywhere. The first allowed
  // note is the tonic, as the scales start on it. For a key without a scale `every` fails first,
  // so `allowed[0]` isn't touched.
  return (
    read.every((name) => allowed.some((one) => one.slice(0, -1) === name)) && read.at(-1) === allowed[0]!.slice(0, -1)
  )
}

it('melodies for their key have full bars, and show how their minor scale goes up', () => {
  for (const key of tonalityKeys) {
    const melody = melodyOf(key)
    expect(barsOf(melody).map(lengthOf), key).toEqual(barsOf(melody).map(() => valueOf(melody.time)))
    // The raised degrees of a minor key aren't in its signature, so they have to show as a sharp
    // or a natural.
    if (!key.endsWith('大调')) expect(melody.notes, key).toMatch(/[#n]/)
  }
})

it('of four pentatonic modes on one note the one that was asked for is right', async () => {
  const questions = await manyQuestions('signaturePic')
  expect(questions).toHaveLength(20)
  const shapes = pentatonic.map(({ tonic, modes }) =>
    modes.map((mode) => {
      const notes = modeOn(tonic, mode).map(parseNoteName)
      expect(nameOf(notes[0]!)).toBe(`${tonic}4`)
      // Semitones above the first note, such as "0,2,4,7,9", are the shape of a mode. Were two of
      // the four shapes equal, two pictures would be right.
      return notes.map((note) => midiOf(note) - midiOf(notes[0]!)).join()
    }),
  )
  expect(shapes.map((four) => new Set(four).size)).toEqual(Array(20).fill(4))
  for (const question of questions) {
    const { toneList } = question.question.initQuestion as Options
    const right = toneList.filter((choice) => isRight(question, choice))
    // Folders and pictures count from 1: "03/2.jpg" is the second mode of the third tonic, hence
    // the - 1 at both lookups.
    const [, folder, picture] = /(\d\d)\/(\d)\.jpg$/.exec(right[0]!.content)!
    const { tonic, modes } = pentatonic[Number(folder) - 1]!
    const said = tonic.replace('b', '降').replace('#', '升') + modes[Number(picture) - 1]
    expect([right.length, question.title1]).toEqual([1, `下面哪一个是${said}调式？`])
  }
})

it('a key has one signature, a note value one triplet', async () => {
  const keys = await manyQuestions('keysigconstruction')
  expect(keys.map(({ title2 }) => title2)).toContain('#F大调')
  expect(keys).toHaveLength(30)
  const items = ['all', 'two', 'four', 'eight', 'sixteen']
  // Each of the five items is tried, so a second accepted one would fail as much as a missing one.
  for (const question of await manyQuestions('linkselect'))
    expect(items.filter((item) => isRight(question, item))).toEqual([question.title2])
})

it('a term is explained by each of its meanings', async () => {
  const terms = [...(await manyQuestions('musicalNotation')), ...(await manyQuestions('musicalNotationM'))]
  expect(terms).toHaveLength(63)
  const dolce = terms.find(({ title2 }) => title2.startsWith('dolce'))!
  // A meaning counts only as a whole: neither a part of it nor one with a sign added is accepted.
  expect(['柔和', '柔和地', '柔和的', '柔', '柔和°'].map((meaning) => isRight(dolce, meaning))).toEqual([
    true,
    true,
    true,
    false,
    false,
  ])
})
