import { expect, it } from 'vitest'
import { newDraft } from '@/data/values'
import { createHomeWork, submitAnswer } from '@/services/camps'
import { toUser } from '@/services/camps/pointers'
import { pointer } from '@/services/request'
import { testCamps } from '@/services/testing/testCamps'
import { useActivity } from './useActivity'

const { camp } = testCamps()
const NOTHING = { image: [], video: { url: '' }, audio: { url: '' } }
const TASK = { ...NOTHING, text: '唱谱', times: 21, startDate: '2027-01-01', endDate: '2027-01-21' }

/** The page of an activity that a participant has answered so often. */
async function opened(times: number) {
  let taskId = ''
  const { phone, world } = await camp('pupil', {
    onLoad: (run) => run({ taskId }),
    dialogs: { modal: async () => 'confirm', toast() {} },
  })
  taskId = (await createHomeWork(TASK, world.member, newDraft())).data!.objectId
  const about = { ...NOTHING, taskInfo: pointer('musicTask', taskId), student: toUser(world.pupil) }
  for (let i = 1; i <= times; i++) await submitAnswer({ ...about, text: `第${i}次`, draft: newDraft() })
  return { phone, ...useActivity() }
}

it('whoever deletes the last check-in of a page sees the page before it', async () => {
  const { answers, delAnswer } = await opened(21)
  await answers.turn(2)
  expect(answers.rows.value).toMatchObject([{ text: '第1次' }])
  await delAnswer(answers.rows.value[0]!)
  expect([answers.rows.value.length, answers.page.value, answers.pages.value]).toEqual([20, 1, 1])
})

it('a second try reads all that a broken line has kept away', async () => {
  const { phone, answers, taskDetail } = await opened(1)
  const { between } = phone
  phone.between = () => Promise.reject(new Error('offline'))
  await answers.turn()
  expect([answers.failed.value, taskDetail.value]).toEqual([true, undefined])
  phone.between = between
  await answers.turn()
  expect(answers.rows.value).toHaveLength(1)
  await expect.poll(() => taskDetail.value?.text).toBe('唱谱')
})
