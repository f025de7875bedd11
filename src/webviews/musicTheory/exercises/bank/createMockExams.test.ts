/*
 * Draws whole papers, the exams of both levels and one for every type code, and checks what must
 * hold whatever chance picks: points, length, no repeats and no answers filled in. It also holds
 * the building of a paper to a time limit.
 */
import { expect, it } from 'vitest'
import { kinds, type TypeCode } from '../../shared/codes'
import { isAnswered } from '../../shared/judge'
import type { PaperInfo } from '../../shared/records'
import { generateQuestionUnstore } from './bank'

it.each(['0', '1'])('exam %s is worth 100 points and asks nothing twice', async (level) => {
  // Questions are drawn at random, so a repeat may show only now and then; one exam would prove
  // little.
  for (let i = 0; i < 100; i++) {
    const exam = await generateQuestionUnstore(15, { type: 'mockexams', level })
    // The whole question is compared, so two with the same title but other notes count as
    // different.
    const texts = exam.questionList.map((question) => JSON.stringify(question))
    expect(exam.questionList.reduce((sum, { score }) => sum + score, 0)).toBe(100)
    expect(new Set(texts).size).toBe(texts.length)
    expect(exam).toMatchObject({ papertype: 'exam', level })
  }
  // Levels index the list of exams from 0, and there is none at 2.
  await expect(generateQuestionUnstore(15, { type: 'mockexams', level: '2' })).rejects.toThrow()
})

it.each(Object.keys(kinds) as TypeCode[])('%s: has a paper, built at once, that nobody has answered', async (type) => {
  const query = { type, ...(type.startsWith('compare') && { cnName: { tag1: '小三' } }) }
  const times: number[] = []
  let paper: PaperInfo
  // the first one loads its tables, and a busy machine may stop any of them
  do {
    const start = performance.now()
    paper = await generateQuestionUnstore(15, query)
    times.push(performance.now() - start)
  } while (times.length < 10)
  expect(Math.min(...times)).toBeLessThan(50)
  // A type with its own `most` gives that many questions, whatever count was asked for.
  expect(paper.questionList).toHaveLength(kinds[type].most ?? 15)
  expect(paper.questionList.some(isAnswered)).toBe(false)
})
