import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import { useTrial } from './useTrial'

const ANSWERS = { age: '5-16岁', musicAge: '0-3个月', courseName: '初级课程', courseDate: '2027-01-05' }

it.each([
  ['age', '请选择孩子年龄'],
  ['musicAge', '请选择孩子的学器乐时间'],
  ['courseName', '请选择课程'],
  ['courseDate', '请选择试听课时间'],
])('asks for no trial lesson without %s', async (missing, text) => {
  const toast = vi.fn()
  const request = vi.fn()
  fakePhone({ dialogs: { toast }, request })
  setActivePinia(createPinia())
  const trial = useTrial()
  Object.assign(trial.request, ANSWERS, { [missing]: '' })
  expect(await trial.confirmSelectCourse()).toBe(false)
  expect([toast.mock.calls[0]?.[0], request.mock.calls]).toEqual([text, []])
})
