/*
 * Compares rhythms by what is heard instead of how they are written. Each line is reduced to the
 * spans in which notes sound, and these show whether the four choices differ and whether the right
 * one matches what is played. Dictated lines are tested against the answers of all the other
 * questions as well.
 */
import { expect, it } from 'vitest'
import type { Family, RhythmInfo, Staff, ToneNote } from '../../shared/records'
import { isRight, manyQuestions } from './testQuestions'

/**
 * In quarter notes; parseFloat drops the r of a rest, so "8r" lasts half a beat.
 */
const beats = ({ duration }: ToneNote) => 4 / parseFloat(String(duration))
const isRest = ({ duration }: ToneNote) => String(duration).endsWith('r')

/** When notes begin and how long they last. */
function soundOf(notes: ToneNote[]) {
  // A rest moves the time on but leaves no span: "8 8r 4" gives "0.00-0.50 1.00-2.00". A line of
  // rests gives an empty string, which the test below counts as wrong.
  let at = 0
  return notes
    .map((note) => {
      const from = at
      at += beats(note)
      return isRest(note) ? '' : `${from.toFixed(2)}-${at.toFixed(2)}`
    })
    .filter(Boolean)
    .join(' ')
}

const LISTS: Family[][] = [
  ['tempo'],
  ['tempo', 'tempopoint'],
  ['tempo', 'tempocut'],
  ['tempo', 'tempohold'],
  ['tempo', 'tempopoint', 'tempocut', 'tempohold'],
]

it.each(LISTS.map((list) => ({ list })))(
  'lines of $list fill their bars, sound, and differ to the ear',
  async ({ list: typeList }) => {
    // Only the list with all four families is asked for with two bars, so its lines must end at
    // beats 2 and 4.
    const linecount = typeList.length === 4 ? 2 : 1
    const typeInfo: RhythmInfo = { typeList, title: '基本节奏型(选择)', linecount, up: 2, down: 4, index: 0 }
    const wrong = (await manyQuestions('listendictatetempochoice', { typeInfo }, 2_000)).filter((question) => {
      const { toneList, questionList = [] } = question.question.initQuestion as Staff
      // A choice is answered by its place in the list, counted from 0.
      const right = questionList.filter((_, place) => isRight(question, place))
      const ends = toneList.flatMap((note, place) =>
        note.barLine ? [toneList.slice(0, place + 1).reduce((sum, one) => sum + beats(one), 0)] : [],
      )
      return (
        new Set(questionList.map(soundOf)).size !== 4 ||
        !questionList.every(soundOf) ||
        right.length !== 1 ||
        soundOf(right[0]!) !== soundOf(toneList) ||
        ends.map(Math.round).join() !== (linecount === 2 ? '2,4' : '2')
      )
    })
    expect(wrong.slice(0, 1)).toEqual([])
  },
)

it('a heard line is right as it was played, and in no other way', async () => {
  const questions = await manyQuestions('listendictatetempo')
  const lines = questions.map(({ questionAnswer }) => questionAnswer.content)
  // Two questions with the same answer would fail here too, as both lines would be accepted.
  for (const question of questions) expect(lines.filter((line) => isRight(question, line))).toHaveLength(1)
})
