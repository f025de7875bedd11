/*
 * Checks how catalogue entries and practice records become what the training page shows: titles,
 * figures and cards.
 */
import { expect, it } from 'vitest'
import type { PieceRecord } from '@/practice'
import { cardsOf, levelOf, practisedOf } from './syllabus'

const type = (typeName: string) => ({
  typeName,
  typeNameEng: 'sy',
  content: [{ musicInstrument: 'Flute', level: [{ font: '一级', trainList: [] }] }],
})
const flute = (info: unknown) => ({ disableFlag: '1', name: '长笛', engName: 'Flute', info })
const position = { typeIndex: 0, typeName: 'sy', instrumentName: 'Flute', instrumentNameCn: '长笛', levelIndex: 0 }

// A title needs an exam and a level that can be found. Index -1 finds neither, and a closed
// instrument has an object without exams in place of the list.
it.each([
  ['with its exam', [type('综合考级')], position, '一级/综合考级'],
  ['of an exam without a name', [type('')], position, '一级'],
  ['not chosen', [type('')], { ...position, typeIndex: -1, levelIndex: -1 }, undefined],
  ['of an instrument that is closed again', {}, position, undefined],
])('level %s', (_case, info, chosen, title) => {
  expect(levelOf(flute(info), chosen)?.title).toBe(title)
})

it.each([
  [-1, '-'],
  [5, 10],
  [88, 88],
])('shows a best score of %s as %s', (compositeMaxScore, best) => {
  // The date has a time behind it, which `practisedOf` cuts off before it turns the dashes into
  // dots.
  const run = { compositeMaxScore, stayTime: 12, count: 3, trainStartDate: '2024-06-08 19:00:12' } as PieceRecord
  expect(practisedOf(run)).toEqual({ best, time: '12m', count: 3, lastDay: '2024.06.08' })
})

// The group `c` ends the card of `a` and `b`, so `d` opens a new one, yet the numbers run on: 1
// and 2, 3, then 4.
it('gives groups a card each, and numbers all entries through', () => {
  const plain = (id: string) => ({ id, name: id })
  const cards = cardsOf([plain('a'), plain('b'), { ...plain('c'), scaleList: [plain('c1')] }, plain('d')])
  const numbers = cards.map((card) => (Array.isArray(card) ? card.map(({ number }) => number) : card.number))
  expect(numbers).toEqual([[1, 2], 3, [4]])
})
