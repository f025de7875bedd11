import { expect, it } from 'vitest'
import { questionsOf } from '../../exercises/bank/questionsOf'
import { getTotalInfoByType, updateByQuestionList } from '../../exercises/results/statistics'
import { kinds, type TypeCode } from '../../shared/codes'
import type { PaperInfo } from '../../shared/records'
import { theory } from '../../shared/store'
import { TOPICS } from './topics'

const tiles = TOPICS.flatMap((part) => part.tiles.map(([type]) => type))

it.each(Object.keys(kinds) as TypeCode[])('an answer to %s counts on one tile', async (type) => {
  theory.totalData = []
  theory.changeTotalData((totals) => totals.splice(0))
  const [question] = await questionsOf(type, 1, { query: { type } })
  question!.answer = question!.questionAnswer
  updateByQuestionList({ questionList: [question] } as PaperInfo)
  expect(tiles.filter((tile) => getTotalInfoByType(tile).totalQTY === 1)).toHaveLength(1)
})
