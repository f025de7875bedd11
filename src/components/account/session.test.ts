import { expect, it, vi } from 'vitest'
import { passPauses } from '@/data/pause'
import { selectNotUploadData } from '@/practice'
import { saveRun } from '@/practice/fakeRuns'
import { findAll } from '@/services/request'
import { testPhone, testServer } from '@/services/testing/testPhone'
import { mayEndLogin, signUp, whatStaysHere } from './session'

const server = testServer()
const toldOf = vi.fn(async (_question: { content: string }) => 'cancel' as const)

it('sends what was practised before a login ends, and says what stays here, and until when', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const phone = testPhone(server.address, 'pupil')
  await phone.use({ dialogs: { modal: toldOf } })
  expect(await whatStaysHere()).toBe('')
  for (const [at, userId] of [
    ['09:00:00', 'pupil'],
    ['10:00:00', 'pupil'],
    ['11:00:00', 'brother'],
  ] as const)
    await saveRun(at, { userId })

  const { between } = phone
  phone.between = () => Promise.reject(new Error('no line'))
  expect(await whatStaysHere()).toMatch('还有2次练习没有上传，会留在这台设备里，等你下次在这里登录时再上传')
  phone.between = between
  expect(await whatStaysHere()).toBe('')
  expect(await findAll('musicTrain', { where: { userId: 'pupil' } })).toHaveLength(2)
  expect(await selectNotUploadData()).toMatchObject([{ userId: 'brother' }])

  // a line that hangs keeps nobody here
  await saveRun('12:00:00', { userId: 'pupil' })
  phone.between = () => new Promise(() => {})
  passPauses((ms) => (ms < 20_000 ? new Promise(() => {}) : Promise.resolve()))
  expect(await mayEndLogin()).toBe(false)
  expect(toldOf.mock.lastCall?.[0].content).toMatch('1次练习')
  passPauses()
})

it('lets in who has signed up, though the line broke before the first page', async () => {
  const register = vi.fn(async () => {})
  const relaunch = vi.fn(async () => {}).mockRejectedValueOnce(new Error('no line'))
  const modal = vi.fn(async () => 'confirm' as const)
  await testPhone(server.address, 'newcomer').use({
    pages: { relaunch },
    dialogs: { modal, toast() {} },
  })
  await signUp(register, '注册成功')
  expect([register, modal, relaunch].map(({ mock }) => mock.calls.length)).toEqual([1, 1, 2])
})
