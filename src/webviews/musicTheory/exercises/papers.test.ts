// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import { goBack, router } from '../router'
import type { PaperInfo } from '../shared/records'
import { reviewed, tran } from '../shared/store'
import { audioPlayer } from '../sound/theoryAudioPlayer'
import TheoryApp from '../TheoryApp.vue'
import { generateQuestionUnstore } from './bank/bank'
import { recordOf, review, wrongOf } from './results/reviews'

let app: ReturnType<typeof mount>
let reply: 'confirm' | 'cancel' | 'dismissed'
beforeEach(async () => {
  reply = 'dismissed'
  fakePhone({ dialogs: { modal: async () => reply, toast() {}, takeBack: () => () => {} } })
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(audioPlayer, 'prepare').mockResolvedValue()
  tran.setQuestionState(0)
  await router.push('/train')
  app = mount(TheoryApp, { global: { plugins: [router] } })
})
afterEach(() => app.unmount())

const line = () => app.get('.paper-line').text()
const names = () => app.findAll('footer button').map((button) => button.text())
async function press(name: string) {
  await app
    .findAll('button')
    .find((button) => button.text() === name)!
    .trigger('click')
  await flushPromises()
}
/** Screens and widgets are loaded when they are needed. */
const waitFor = (what: () => unknown) => vi.waitFor(what, { timeout: 30_000 })
async function open(path: string) {
  await router.push(path)
  await waitFor(line)
}
const rowOf = (paper: PaperInfo) => ({
  objectId: 'a',
  createdAt: '',
  updatedAt: '',
  unionId: 'me',
  questionList: JSON.stringify({ ...paper, paperQuery: { type: 'mockexams', level: '0' } }),
})
const terms = (count: number) => generateQuestionUnstore(count, { type: 'musicalNotation' })

it.each([
  ['all of a paper', recordOf, 3],
  ['what was wrong', wrongOf, 2],
])('looks again at %s, while an exam in work stays as it is', async (_what, rowFor, count) => {
  const old: PaperInfo = { ...(await terms(3)), papertype: 'exam' }
  old.questionList[0]!.answer.content = (old.questionList[0]!.questionAnswer.content as string[])[0]
  tran.getQuestionList({ ...(await terms(4)), papertype: 'exam' })
  tran.setQuestionState(1)
  tran.setQuestionIndex(3)
  const before = JSON.stringify(tran.questions)
  reviewed.index = 2

  review(rowFor(rowOf(old)))
  await waitFor(() => expect(line()).toContain(`1/${count}`))
  expect(names()).toEqual(['上一题', '查看答案', '下一题'])
  await waitFor(() => app.get('input'))
  await app.get('input').setValue('tried again')
  await press('下一题')
  expect(line()).toContain(`2/${count}`)
  await press('查看答案')
  await waitFor(() => expect(app.get('[role=status]').text()).toBe('你答错了'))
  await press('返回')
  await router.push('/train')
  expect([JSON.stringify(tran.questions), tran.questionIndex, tran.questionState]).toEqual([before, 3, 1])
})

it('an exam in work shows no answers, and its last question leads to the sheet', async () => {
  tran.getQuestionList({ ...(await terms(2)), papertype: 'exam' })
  tran.setQuestionState(1)
  tran.setQuestionIndex(1)
  await open('/train/apaperList?type=reAnswer')
  expect(names()).toEqual(['上一题', '交卷', '下一题'])
  await press('下一题')
  expect(names()).toEqual(['上一题', '交卷'])
  await press('交卷')
  await waitFor(() => expect(router.currentRoute.value.name).toBe('paperScantron'))
})

it('a place beyond the end of the paper is its last question', async () => {
  tran.getQuestionList(await terms(2))
  tran.setQuestionState(1)
  tran.setQuestionIndex(9)
  await open('/train/apaperList?type=reAnswer')
  expect(line()).toContain('2/2')
})

it('compares with the same as before when nothing else was chosen', async () => {
  await open('/train/listenCompare?type=compareintervaIdentify&cnName=大三&compareName=小三')
  const before = JSON.stringify(tran.questions!.questionList)
  await press('对比:小三度音程')
  await waitFor(() => press('确认'))
  await waitFor(() => expect(JSON.stringify(tran.questions!.questionList)).not.toBe(before))
  expect(tran.questions!.questionList.map(({ question }) => question.compareType)).toEqual(Array(15).fill('小三'))
  expect(app.text()).toContain('对比:小三度音程')
})

it('shows which side was right when a comparison is looked at again', async () => {
  const query = { type: 'compareintervaIdentify', cnName: '大三', compareName: '小三' }
  const paper = await generateQuestionUnstore(2, {
    type: 'compareintervaIdentify',
    cnName: { tag1: '大三', tag2: '小三' },
  })
  const row = rowOf({ ...paper, query })
  review(recordOf(row))
  await waitFor(() => expect(line()).toContain('1/2'))
  expect(app.find('.answer-key.right').exists()).toBe(false)
  await press('查看答案')
  expect(app.get('.answer-key.right').text()).toBe(paper.questionList[0]!.questionAnswer.content)
  await press('下一题')
  expect(app.find('.answer-key.right').exists()).toBe(false)
})

async function answerOneTerm() {
  const paper = await terms(3)
  paper.questionList[0]!.answer.content = '行板'
  tran.getQuestionList(paper)
  tran.setQuestionIndex(1)
  tran.setQuestionState(1)
  await open('/train/apaperList?type=musicalNotation')
}
const place = () => router.currentRoute.value.name
const inWork = () => tran.questions!.questionList[0]!.type

it.each([
  ['dismissed', 'listenTrain', 'musicalNotation'],
  ['confirm', 'apaperList', 'musicalNotation'],
  ['cancel', 'listenCompare', 'compareintervaIdentify'],
] as const)('an exercise for the ear asks before it costs answers: %s leads to %s', async (answer, name, type) => {
  await answerOneTerm()
  await router.push('/train/listenTrain?type=compareintervaIdentify')
  await waitFor(() => app.get('.entries'))
  reply = answer
  await press('大三度')
  await waitFor(() => expect([place(), inWork()]).toEqual([name, type]))
})

it('goes on with a paper that another tab has begun, instead of taking its place', async () => {
  await answerOneTerm()
  await router.push('/train/listenTrain?type=compareintervaIdentify')
  await waitFor(() => app.get('.entries'))
  // what this tab knows of it
  Object.assign(tran, { questions: undefined, questionState: 0 })
  reply = 'confirm'
  await press('大三度')
  await waitFor(() => expect([place(), inWork()]).toEqual(['apaperList', 'musicalNotation']))
})

it('a comparison opens as one, also on the way back to the paper whose place it took', async () => {
  await answerOneTerm()
  await router.push('/train/listenTrain?type=compareintervaIdentify')
  await waitFor(() => app.get('.entries'))
  reply = 'cancel'
  await press('大三度')
  await waitFor(() => expect(line()).toContain('对比学习1/15'))
  goBack()
  await waitFor(() => expect(place()).toBe('listenTrain'))
  goBack()
  await waitFor(() => expect([place(), line()]).toEqual(['listenCompare', '音程对比学习1/15']))
})

it('another length of a rhythm asks before it costs answers, the same one changes nothing', async () => {
  const rhythms = () => generateQuestionUnstore(3, { type: 'listendictatetempo' })
  tran.getQuestionList(await rhythms())
  tran.setQuestionState(1)
  await open('/train/apaperList?type=reAnswer')
  await waitFor(() => app.get('.keypad .answer-key').trigger('click'))
  const before = tran.questions!.draft
  const isNew = () => tran.questions!.draft !== before

  reply = 'cancel'
  await press('1')
  expect(isNew()).toBe(false)
  reply = 'dismissed'
  await press('2')
  expect(isNew()).toBe(false)
  reply = 'cancel'
  await press('2')
  await waitFor(() => expect(isNew()).toBe(true))
  expect(tran.questions!.questionList[0]!.lineCount).toBe(2)
})

it('the way back closes a solution, then the paper', async () => {
  await answerOneTerm()
  await press('查看答案')
  await waitFor(() => expect(names()).toEqual(['返回']))
  goBack()
  await waitFor(() => expect(names()).toEqual(['上一题', '查看答案', '交卷', '下一题']))
  goBack()
  await waitFor(() => expect(place()).toBe('train'))
})
