/*
 * Checks the questions written by hand by adding up the lengths of their notes. For bar lines the
 * places are worked out anew from the time signature and handed to the judge; for a dictation the
 * notes that sound are compared with the words of the answer.
 */
import { expect, it } from 'vitest'
import type { Questioninfo, Staff, ToneNote } from '../../shared/records'
import { isRight, manyQuestions } from './testQuestions'

const staffOf = ({ question }: Questioninfo) => question.initQuestion as Staff
/** As part of a whole note. */
const lengthOf = (notes: ToneNote[]) =>
  notes.reduce((sum, { duration, point }) => {
    // A duration with a decimal point, such as 5.333333 for a dotted eighth, already contains its
    // dot. Multiplying by 1.5 again would make it too long.
    const isSounding = String(duration).includes('.')
    return sum + (point && !isSounding ? 1.5 : 1) / parseFloat(String(duration))
  }, 0)
const barLength = (time: string) => {
  const [beats, unit] = time.split('/').map(Number)
  return beats! / unit!
}

it('lines stand where the bars of a melody are full, and nowhere else', async () => {
  const questions = await manyQuestions('drawbarline')
  expect(questions).toHaveLength(12)
  for (const question of questions) {
    const { toneList, TimeSignature } = staffOf(question)
    // In 2/4 a quarter and two eighths add up to 0.5, which is one bar, so 3 is a place.
    const full = toneList.flatMap((_, i) => {
      const bars = lengthOf(toneList.slice(0, i + 1)) / barLength(TimeSignature)
      return Number.isInteger(bars) ? [i + 1] : []
    })
    // The end of the melody is a full bar too, but not part of the answer, so pop takes it off.
    expect(full.pop()).toBe(toneList.length)
    expect(isRight(question, full), JSON.stringify(question)).toBe(true)
    // This needs a melody with at least one line inside, or both lists would be the same.
    expect(isRight(question, full.slice(1))).toBe(false)
  }
})

it('a dictation has full bars, and sounds as its answer is written', async () => {
  const questions = await manyQuestions('dictatetempo')
  expect(questions).toHaveLength(12)
  for (const { question, questionAnswer } of questions) {
    const { toneList } = question.initQuestion as Staff
    const ends = toneList.flatMap(({ barLine }, i) => (barLine ? [lengthOf(toneList.slice(0, i + 1))] : []))
    // A bar of 2/4 is half a whole note. The sounding durations are rounded to six decimals, hence
    // no exact comparison.
    ends.forEach((end, i) => expect(end).toBeCloseTo((i + 1) / 2, 5))
    const written = (questionAnswer.content as string[]).join(' ').replaceAll(' point', '.')
    const bars = written.split(' barLine ').map((bar) => bar.split(' '))
    const lengths = bars.flat().map((word) => (word.endsWith('.') ? 1.5 : 1) / parseInt(word))
    expect(lengths).toHaveLength(toneList.length)
    lengths.forEach((length, i) => expect(lengthOf([toneList[i]!])).toBeCloseTo(length, 5))
  }
})
