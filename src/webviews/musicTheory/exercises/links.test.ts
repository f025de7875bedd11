// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import { router } from '../router'
import { tran } from '../shared/store'
import { audioPlayer } from '../sound/theoryAudioPlayer'
import TheoryApp from '../TheoryApp.vue'
import { generateQuestionUnstore } from './bank/bank'

let app: ReturnType<typeof mount>
let reply: 'confirm' | 'cancel' | 'dismissed'
const modal = vi.fn(async () => reply)
beforeEach(async () => {
  modal.mockClear()
  fakePhone({ dialogs: { modal, toast() {}, takeBack: () => () => {} } })
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.spyOn(audioPlayer, 'prepare').mockResolvedValue()
  tran.setQuestionState(0)
  // a link leaves nothing behind it
  await router.replace('/train')
  app = mount(TheoryApp, { global: { plugins: [router] } })
})
afterEach(() => app.unmount())

async function begin(answer: string) {
  const paper = await generateQuestionUnstore(3, { type: 'musicalNotation' })
  paper.questionList[1]!.answer.content = answer
  tran.getQuestionList(paper)
  tran.setQuestionIndex(2)
  tran.setQuestionState(1)
}
const inWork = () => [tran.questions!.questionList[0]!.type, tran.questions!.questionList.length, tran.questionIndex]
const waitFor = (what: () => unknown) => vi.waitFor(what, { timeout: 30_000 })
const LINKS = [
  ['apaperList?type=pitchIdentify', 'pitchIdentify'],
  ['listenCompare?type=compareintervaIdentify&cnName=大三&compareName=小三', 'compareintervaIdentify'],
] as const

it.each(LINKS)('a link to %s asks once before it takes the place of answers', async (link, type) => {
  await begin('行板')
  reply = 'cancel'
  await router.replace(`/train/${link}`)
  await waitFor(() => expect(inWork()).toEqual([type, 15, 1]))
  expect(modal).toHaveBeenCalledOnce()
})

it.each(LINKS.flatMap(([link]) => (['confirm', 'dismissed'] as const).map((answer) => [link, answer] as const)))(
  'after a link to %s and %s the paper in work goes on',
  async (link, answer) => {
    await begin('行板')
    reply = answer
    await router.replace(`/train/${link}`)
    await waitFor(() => expect(app.get('.paper-line').text()).toContain('2/3'))
    expect(inWork()).toEqual(['musicalNotation', 3, 2])
    expect(router.currentRoute.value.query).toEqual({ type: 'reAnswer' })
    expect(modal).toHaveBeenCalledOnce()
  },
)

it('asks nobody who has answered nothing yet', async () => {
  await begin('')
  await router.replace('/train/apaperList?type=pitchIdentify')
  await waitFor(() => expect(inWork()).toEqual(['pitchIdentify', 15, 1]))
  expect(modal).not.toHaveBeenCalled()
})
