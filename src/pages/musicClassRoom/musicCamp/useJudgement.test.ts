import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import { useJudgement } from './useJudgement'

afterEach(() => vi.useRealTimers())

it.each([
  ['09:50', '09:59', 'in it', false],
  ['09:50', '10:15', 'in it', false],
  ['09:50', '10:16', 'in it', true],
  ['09:50', '10:16', 'before a full room', false],
  ['09:30', '09:07', 'in it', false],
])('back from the half hour of %s at %s, who was %s is asked for a judgement: %s, and only once', async (...given) => {
  const [start, now, where, asked] = given
  const open = vi.fn(async () => {})
  const lesson = { objectId: 'lesson', lessonDate: '2027-01-01', lessonStartTime: start, length: 30 }
  const rows: Record<string, object[]> = {
    lessonRecord: [{ objectId: 'record', lesson }],
    lessonLog: where === 'in it' ? [{ objectId: 'log', lesson }] : [],
  }
  const request = async ({ url }: { url: string }) => {
    const results = rows[url.split('/').at(-1)!] ?? []
    return { status: 200, data: { results, count: results.length } }
  }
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
