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

it('whoever deletes the last check-in of a page sees the page before it', async () => {
  let taskId = ''
  const { world } = await camp('pupil', {
    onLoad: (run) => run({ taskId }),
    dialogs: { modal: async () => 'confirm' },
  })
  taskId = (await createHomeWork(TASK, world.member, newDraft())).data!.objectId
  const about = { ...NOTHING, taskInfo: pointer('musicTask', taskId), student: toUser(world.pupil) }
  for (let i = 1; i <= 21; i++) await submitAnswer({ ...about, text: `第${i}次`, draft: newDraft() })

  const { answers, delAnswer } = useActivity()
  await answers.turn(2)
  expect(answers.rows.value).toMatchObject([{ text: '第1次' }])
  await delAnswer(answers.rows.value[0]!)
  expect([answers.rows.value.length, answers.page.value, answers.pages.value]).toEqual([20, 1, 1])
})
