// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import AnswerFrame from '../../notation/answers/AnswerFrame.vue'
import type { PaperInfo, Questioninfo } from '../../shared/records'
import { tran, userId } from '../../shared/store'
import { ANSWERS } from '../../shared/testAnswers'
import { waitingRecords } from './handedInPapers'
import { createUserRecord, handIn } from './handIn'
import { recordOf, wrongOf } from './reviews'
import { scorePaper } from './scorePaper'
import { getTotalInfo, getTotalInfoByTag, getTotalInfoByType, updateByQuestionList } from './statistics'
import { useRecords } from './useRecords'

/** r is right, w wrong, - skipped. */
const paper = (answers: string, score = 1, level?: string) =>
  ({
    ...(level && { level }),
    questionList: [...answers].map((given) => ({
      type: 'intervaIdentify',
      tag1: '大三',
      tag2: '原位和弦',
      tag3: 'Ⅴ',
      score,
      questionAnswer: { content: '大三' },
      answer: { content: { r: '大三', w: '小三', '-': '' }[given] },
    })) as unknown as Questioninfo[],
  }) as PaperInfo

it.each([
  ['rr-', 1, 2, '66%', 2],
  ['---', 1, 0, '0%', 0],
  ['r'.repeat(9), 11, 9, '100%', 100],
  ['r'.repeat(8) + 'w', 11, 8, '88%', 88],
  ['r', 97, 1, '100%', 97],
])('scores %s of %i points each', (answers, points, rightcount, percent, score) => {
  expect(scorePaper(paper(answers, points))).toMatchObject({ rightcount, percent, score })
})

it('counts what was answered, over all levels', () => {
  updateByQuestionList(paper('rrw--'))
  updateByQuestionList(paper('rw', 1, '0'))
  updateByQuestionList(paper('r', 1, '1'))
  expect(getTotalInfoByType('intervaIdentify')).toMatchObject({ totalQTY: 6, correctQTY: 4, wrongQTY: 2 })
  expect(getTotalInfoByType('pitchIdentify').totalQTY).toBe(0)
  expect([getTotalInfo().totalQTY, getTotalInfoByTag('大三').correctQTY, getTotalInfoByTag('小三').totalQTY]).toEqual([
    6, 4, 0,
  ])
})

it('counts a paper once, though two tabs hand it in', () => {
  const before = getTotalInfo().totalQTY
  for (const answers of ['rr', 'rw']) handIn({ ...paper(answers), draft: 'open twice' }, {})
  expect([getTotalInfo().totalQTY - before, tran.paperList.length]).toEqual([2, 1])
})

const kept = (paper: PaperInfo) => ({
  objectId: 'a',
  createdAt: '',
  updatedAt: '',
  unionId: 'me',
  questionList: JSON.stringify(paper),
})

it('lists a paper with what was answered, and with what was not right', () => {
  const row = kept(paper('rrw--'))
  expect(recordOf(row)).toMatchObject({ hasRecordQuestion: 3, questionList: { questionList: { length: 5 } } })
  expect(wrongOf(row)).toMatchObject({ allQuestion: 5, questionList: { questionList: { length: 3 } } })
})

it('lists a paper once, when it was handed in, though the server has it and the answer was lost', async () => {
  const server = { results: [] as object[] }
  fakePhone({ request: async () => ({ status: 200, data: server }) })
  userId.set('me')
  tran.paperList = []
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-05-20 08:00:00') })
  createUserRecord('me', { ...paper('r'), draft: 'early' })
  createUserRecord('somebody else', { ...paper('r'), draft: 'hers' })
  const older = { ...kept(paper('w')), createdAt: '2024-05-19 09:00:00' }
  const arrived = { ...waitingRecords('me')[0]!, objectId: 'b', createdAt: '2024-05-21 10:00:00' }
  const { rows, load, refresh } = useRecords(recordOf, false)
  const shown = () => rows.value.map(({ objectId, createdAt }) => [objectId, createdAt])

  server.results = [older]
  await load()
  expect(shown()).toEqual([
    ['early', '2024-05-20 08:00:00'],
    ['a', '2024-05-19 09:00:00'],
  ])
  server.results = [arrived, older]
  refresh()
  await flushPromises()
  expect(shown()).toEqual([
    ['b', '2024-05-20 08:00:00'],
    ['a', '2024-05-19 09:00:00'],
  ])
  vi.useRealTimers()
})

it.each([
  ['came by a link', ''],
  ['has signed up since', 'new here'],
])('lists what this device remembers for whoever %s', async (_who, id) => {
  fakePhone({ request: async () => ({ status: 200, data: { results: [] } }) })
  userId.set('')
  handIn({ ...paper('rw'), draft: 'a guest’s' }, {})
  userId.set(id)
  const { rows, isFinished, load } = useRecords(wrongOf, false)
  await load()
  await load()
  expect(rows.value.filter(({ draft }) => draft === 'a guest’s')).toMatchObject([
    { allQuestion: 2, questionList: { questionList: { length: 1 } } },
  ])
  expect([isFinished.value, waitingRecords('')]).toEqual([true, []])
})

it.each(ANSWERS)('report, answer view, statistics and book agree on %s', (what, question, isRight) => {
  const paper = { questionList: [{ ...question, tag1: what }] } as PaperInfo
  updateByQuestionList(paper)
  const frame = mount(AnswerFrame, { props: { questioninfo: question }, global: { stubs: { RouterLink: true } } })
  expect([
    scorePaper(paper).results[0] === 'right',
    getTotalInfoByTag(what).correctQTY === 1,
    !wrongOf(kept(paper)).questionList.questionList.length,
    frame.classes('right'),
  ]).toEqual(Array(4).fill(isRight))
})

it('keeps a paper in work that the device has no room to hand in', () => {
  fakePhone({ ownStore: () => ({ get: () => null, set: () => false, remove() {} }) })
  userId.set('me')
  const work = { ...paper('r'), draft: 'too large' }
  tran.getQuestionList(work)
  expect(handIn(work, {})).toBe(false)
  expect(tran.questions).toMatchObject({ draft: 'too large' })
})
