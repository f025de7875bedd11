import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import { useJudgement } from './useJudgement'

afterEach(() => vi.useRealTimers())

it.each([
  ['09:50', '09:59', false],
  ['09:50', '10:15', false],
  ['09:50', '10:16', true],
  ['09:30', '09:07', false],
])('back from the half hour of %s at %s is asked for a judgement: %s, and only once', async (start, now, asked) => {
  const open = vi.fn(async () => {})
  const lesson = { lessonDate: '2027-01-01', lessonStartTime: start, length: 30 }
  const request = async () => ({ status: 200, data: { results: [{ objectId: 'record', lesson }] } })
  setActivePinia(createPinia())
  fakePhone({ request, pages: { open } })
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(`2027/01/01 ${now}:59`) })

  const judgement = useJudgement()
  judgement.enter({ appointListID: 'lesson', role: 'student' })
  await judgement.offer()
  await judgement.offer()
  const page = '/pages/musicClassRoom/lessonComment/lessonComment'
  expect(open.mock.calls).toEqual(asked ? [[page, { type: 'student' }]] : [])
})
