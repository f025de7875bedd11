import { describe, expect, it } from 'vitest'
import { isRight, manyQuestions } from '../../exercises/bank/testQuestions'
import { dataDict } from '../../shared/tables/rhythmCells'
import type { Family, ToneNote } from '../../shared/records'
import {
  closed,
  enterBarLine,
  enterCell,
  moveTo,
  notesOf,
  remove,
  rowOf,
  type Cell,
  type CellEntry,
  type CellRow,
} from './cellRow'
import { entriesOf, tokensOf } from './rhythmStaff'
import { pressKey, tokenRowOf, type TokenRow } from './tokenRow'

const cells = (Object.keys(dataDict) as Family[]).flatMap((type) =>
  dataDict[type].map((_, index): Cell => ({ type, index, name: `${type}${index + 1}` })),
)
const [quarter, eighths] = cells as [Cell, Cell]

/** Finds by trying which cells make a line, as a pupil does. */
function cellsOf(line: ToneNote[]): Cell[] | undefined {
  if (!line.length) return []
  const text = JSON.stringify
  for (const cell of cells) {
    const { length } = notesOf([cell])
    const plain = line.slice(0, length).map(({ barLine: _, ...note }) => note)
    const rest = text(plain) === text(notesOf([cell])) && cellsOf(line.slice(length))
    if (rest) return [cell, ...rest]
  }
  return undefined
}

describe('a row of cells', () => {
  it.each([1, 2] as const)('takes every heard line of %i bars', async (linecount) => {
    const typeList: Family[] = ['tempo', 'tempopoint', 'tempocut', 'tempohold']
    const questions = await manyQuestions('listendictatetempo', {
      typeInfo: { typeList, linecount, up: 2, down: 4, index: 4 },
    })
    const wrong = questions.filter((question) => {
      const line = question.questionAnswer.content as ToneNote[]
      const end = line.findIndex(({ barLine }) => barLine) + 1
      let row = rowOf()
      for (const cell of cellsOf(line.slice(0, end))!) row = enterCell(row, cell)
      if (end < line.length) row = enterBarLine(row)
      for (const cell of cellsOf(line.slice(end))!) row = enterCell(row, cell)
      return !isRight(question, JSON.parse(JSON.stringify(notesOf(closed(row.entries)))))
    })
    expect(questions.length).toBeGreaterThan(linecount === 1 ? 100 : 1000)
    expect(wrong.slice(0, 1)).toEqual([])
  })

  const full = Array<CellEntry>(9).fill(quarter)
  it.each<[string, CellRow, (row: CellRow) => CellRow, CellRow]>([
    [
      'a cell takes the place of the chosen one',
      moveTo(rowOf([quarter, quarter]), 0),
      (row) => enterCell(row, eighths),
      { entries: [eighths, quarter], cursor: 0, isChosen: true },
    ],
    [
      'a chosen bar line stays',
      moveTo(rowOf([quarter, 'barLine']), 1),
      (row) => enterCell(row, eighths),
      { entries: [quarter, 'barLine'], cursor: 1, isChosen: true },
    ],
    ['a full row takes no more', rowOf(full), (row) => enterCell(row, eighths), rowOf(full)],
    ['no row begins with a bar line', rowOf(), enterBarLine, rowOf()],
    ['bar lines keep apart', rowOf([quarter, 'barLine']), enterBarLine, rowOf([quarter, 'barLine'])],
    [
      'a bar line comes behind the chosen cell',
      moveTo(rowOf([quarter, eighths, quarter]), 0),
      enterBarLine,
      { entries: [quarter, 'barLine', eighths, quarter], cursor: 2, isChosen: false },
    ],
    [
      'a bar line comes at the cursor',
      { entries: [quarter, eighths], cursor: 1, isChosen: false },
      enterBarLine,
      { entries: [quarter, 'barLine', eighths], cursor: 2, isChosen: false },
    ],
    [
      'bar lines keep apart within a row',
      moveTo(rowOf([quarter, 'barLine', eighths]), 0),
      enterBarLine,
      moveTo(rowOf([quarter, 'barLine', eighths]), 0),
    ],
    [
      'the chosen cell goes',
      moveTo(rowOf([quarter, eighths, quarter]), 1),
      remove,
      { entries: [quarter, quarter], cursor: 1, isChosen: false },
    ],
    ['the last one goes', rowOf([quarter, eighths]), remove, rowOf([quarter])],
    [
      'of a chosen first cell the others stay',
      moveTo(rowOf([quarter, eighths]), 0),
      remove,
      { entries: [eighths], cursor: 0, isChosen: false },
    ],
    [
      'before all cells nothing is deleted',
      { entries: [eighths], cursor: 0, isChosen: false },
      remove,
      { entries: [eighths], cursor: 0, isChosen: false },
    ],
    ['a touch behind the row goes on writing', rowOf([quarter]), (row) => moveTo(row, 1), rowOf([quarter])],
  ])('%s', (_, row, change, expected) => expect(change(row)).toEqual(expected))
})

describe('a row of tokens', () => {
  const press = (keys: string[], row: TokenRow = tokenRowOf([])) =>
    keys.reduce((now, key) => pressKey(now, key, 6), row)

  it.each([
    ['a dot belongs to the note before it', ['4', 'point', '8'], ['4', 'point', '8']],
    ['a bar line takes no dot', ['4', 'barLine', 'point'], ['4', 'barLine']],
    ['deleting takes the dot along', ['8', '4', 'point', 'delete'], ['8']],
    ['nothing stands before the start', ['delete', 'point'], []],
    ['four more than the answer has', Array(12).fill('8'), Array(10).fill('8')],
  ])('%s', (_, keys, tokens) => expect(tokensOf(press(keys).entries)).toEqual(tokens))

  it('is written into at the cursor, and comes back from its answer', () => {
    const row = tokenRowOf(entriesOf(['8', 'point', '16', 'barLine']))
    expect([row.entries.length, row.cursor]).toEqual([3, 3])
    expect(tokensOf(press(['4r'], { ...row, cursor: 1 }).entries)).toEqual(['8', 'point', '4r', '16', 'barLine'])
    expect(press(['delete'], { ...row, cursor: 0 }).entries).toHaveLength(3)
  })
})
