import { expect, it, vi } from 'vitest'
import { newDraft } from '@/data/values'
import { createHomeWork } from '@/services/camps'
import { testCamps } from '@/services/testing/testCamps'
import { useHomework } from './useHomework'

const { camp } = testCamps()
const HOMEWORK = { text: '长音', image: [], video: { url: '' }, audio: { url: '' }, times: 5 }
const WEEK = { startDate: '2027-01-01', endDate: '2027-01-07' }

/** The check-ins come no sooner than `listed`. */
async function opened(by: 'teacher' | 'pupil', listed?: Promise<void>) {
  let taskId = ''
  const scrollToTop = vi.fn()
  const { phone, world } = await camp(by, { onLoad: (run) => run({ taskId }), pages: { scrollToTop } })
  taskId = (await createHomeWork({ ...HOMEWORK, ...WEEK }, world.member, newDraft())).data!.objectId
  let isAsked = false
  phone.between = async ({ url }, pass) => {
    const answer = await pass()
    if (!url.endsWith('/musicTaskAnswer')) return answer
    isAsked = true
    phone.between = (_options, pass) => pass()
    await listed
    return answer
  }
  const page = useHomework()
  if (!listed) await loaded(page)
  await expect.poll(() => [!!page.task.value, isAsked]).toEqual([true, true])
  return { page, scrollToTop }
}
const loaded = ({ answers }: ReturnType<typeof useHomework>) =>
  expect.poll(() => [answers.busy.value, !!answers.rows.value]).toEqual([false, true])

it('the teacher who gave it is named', async () => {
  const { page } = await opened('teacher')
  expect(page.task.value!.teacher).toMatchObject({ nickName: 'teacher' })
})

it.each([
  ['pupil', '你还没有打卡'],
  ['teacher', '学生尚未打卡'],
] as const)('without a check-in the %s reads %s', async (by, hint) => {
  expect((await opened(by)).page.pageHint.value).toBe(hint)
})

it('a check-in just sent stands first, in sight', async () => {
  const { page, scrollToTop } = await opened('pupil')
  for (const text of ['第一遍', '第二遍']) {
    page.checkIn.write()
    page.checkIn.form.value.text = text
    await page.checkIn.send()
  }
  expect(page.answers.rows.value!.map(({ text }) => text)).toEqual(['第二遍', '第一遍'])
  expect(scrollToTop).toHaveBeenCalledTimes(2)
})

it('a check-in that is sent before the list has come stays', async () => {
  let list = () => {}
  const { page } = await opened('pupil', new Promise((resolve) => (list = resolve)))
  page.checkIn.write()
  page.checkIn.form.value.text = '第一遍'
  await page.checkIn.send()
  list()
  await loaded(page)
  expect(page.answers.rows.value).toMatchObject([{ text: '第一遍' }])
})

it('all check-ins are reached, and none stands twice', async () => {
  const { page } = await opened('pupil')
  const texts = Array.from({ length: 23 }, (_, i) => `第${i + 1}遍`)
  for (const text of texts) {
    page.checkIn.write()
    page.checkIn.form.value.text = text
    await page.checkIn.send()
  }
  await page.answers.load()
  await page.answers.more()
  expect(page.answers.rows.value!.map(({ text }) => text)).toEqual(texts.toReversed())
})
