import { expect, it, vi } from 'vitest'
import { newDraft } from '@/data/values'
import { createHomeWork } from '@/services/camps'
import { testCamps } from '@/services/testCamps'
import { useHomework } from './useHomework'

const { camp } = testCamps()
const HOMEWORK = { text: '长音', image: [], video: { url: '' }, audio: { url: '' }, times: 5 }
const WEEK = { startDate: '2027-01-01', endDate: '2027-01-07' }

async function opened(by: 'teacher' | 'pupil') {
  let taskId = ''
  const scrollToTop = vi.fn()
  const { world } = await camp(by, { onLoad: (run) => run({ taskId }), pages: { scrollToTop } })
  taskId = (await createHomeWork({ ...HOMEWORK, ...WEEK }, world.member, newDraft())).data!.objectId
  const page = useHomework()
  await vi.waitFor(() => expect(page.pageHint.value).not.toContain('加载中'))
  await vi.waitFor(() => expect(page.task.value).toBeTruthy())
  return { page, scrollToTop }
}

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
  expect(page.answers.value.map(({ text }) => text)).toEqual(['第二遍', '第一遍'])
  expect(scrollToTop).toHaveBeenCalledTimes(2)
})
