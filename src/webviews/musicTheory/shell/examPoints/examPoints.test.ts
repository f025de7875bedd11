import { existsSync } from 'node:fs'
import { expect, it } from 'vitest'
import { kinds } from '../../shared/codes'
import { loadStaticJson } from '../../shared/loadStaticJson'
import type { MockExam } from '../../exercises/bank/createMockExams'
import { lessonCatalogue } from '../lessons/catalogue'
import { loadExamPoints, type Way } from './examPoints'
import { questionTypeAt } from './questionTypeAt'

it('explains every part of the mock exams, with its points', async () => {
  const { dataArray } = await loadStaticJson<{ dataArray: MockExam[] }>('mockExams')
  const levels = await loadExamPoints()
  expect(levels).toHaveLength(3)
  dataArray.forEach(({ questionList }, level) => {
    const said = levels[level]!.question.map(({ questionScore, trainCard }) => [
      trainCard.flatMap(({ questionType }) => questionType ?? [])[0],
      questionScore,
    ])
    expect(said).toEqual(questionList.map(({ type, num, score }) => [type, `${num * score}分`]))
  })
})

it('leads only to what there is', async () => {
  const types = (await loadExamPoints()).flatMap(({ question }) => question)
  const ways = types.flatMap(({ trainCard }) => trainCard.flatMap((card): Way[] => [card, ...(card.pointsList ?? [])]))
  for (const { lesson, questionType } of ways) {
    if (lesson) expect(lessonCatalogue[lesson.group - 1]?.dList[lesson.number - 1]?.title).toBe(lesson.title)
    if (questionType) expect(kinds).toHaveProperty(questionType)
  }
  for (const { imageUrl = [], titleSpan } of types) {
    const hasLink = titleSpan.wordsArr.some(({ questionType }) => questionType === 'AnalysisTable')
    expect(hasLink).toBe(imageUrl.length > 0)
    for (const url of imageUrl) expect(existsSync(`public${url}`), url).toBe(true)
  }
})

it.each([
  ['{"levelTypeIdx":1,"questionIdx":3}', 1, 3],
  ['{"levelTypeIdx":"1","questionIdx":"0"}', 1, 0],
  ['{"levelTypeIdx":-1,"questionIdx":0}', 0, 0],
  ['{"levelTypeIdx":1}', 0, 0],
  ['null', 0, 0],
  ['no JSON', 0, 0],
  [undefined, 0, 0],
])('finds the question type of %s', (indexObj, levelTypeIdx, questionIdx) => {
  expect(questionTypeAt(indexObj)).toEqual({ levelTypeIdx, questionIdx })
})
