import { beforeEach, expect, it, vi } from 'vitest'
import { files } from '@/phone'
import { phoneError } from '@/phone/error'
import { initDatabase } from '.'
import { saveRun } from './fakeRuns'
import { makingRoom } from './takesRoom'

const full = new Error('no room')
const left = async () => (await files.list('_documents')).map(({ name }) => name).sort()

beforeEach(async () => {
  await initDatabase()
  for (const name of ['sent.mp3', 'sent.f', 'waiting.mp3', 'waiting.f', 'new.mp3'])
    await files.write(`_documents/${name}`, '')
  await saveRun('09:00:00', { objectId: 's1', playAudio: '/_documents/sent.mp3' })
  await saveRun('10:00:00', { objectId: 'local_1', playAudio: '/_documents/waiting.mp3' })
})

it('makes room of the takes that the server has, and of no others', async () => {
  const write = vi.fn().mockRejectedValueOnce(full).mockResolvedValue('written')
  expect(await makingRoom(write)).toBe('written')
  expect(await left()).toEqual(['new.mp3', 'waiting.f', 'waiting.mp3'])

  await expect(
    makingRoom(() => Promise.reject(full)),
    'nothing more can go',
  ).rejects.toBe(full)
  expect(await left()).toEqual(['new.mp3', 'waiting.f', 'waiting.mp3'])
})

it('removes nothing while there is room, or for another failure', async () => {
  await makingRoom(async () => {})
  const late = phoneError('late')
  await expect(makingRoom(() => Promise.reject(late))).rejects.toBe(late)
  expect(await left()).toHaveLength(5)
})
