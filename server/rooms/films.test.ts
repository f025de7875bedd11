import { readFileSync } from 'node:fs'
import * as files from 'node:fs/promises'
import { join } from 'node:path'
import { expect, it, vi } from 'vitest'
import { checkDisk } from '../ground/disk'
import { testStore } from '../testStore'
import { filmsIn } from './films'

vi.mock('node:fs/promises', { spy: true })
vi.mock('../ground/disk', { spy: true })
const { dataDir, store } = testStore()

it('puts a film together from whole pieces, once each, over a full disk and lost answers', async () => {
  const films = filmsIn(dataDir, store)
  const add = (piece: string, at: number) =>
    films.add('seat', Buffer.from(piece), { at, kind: 'mp4', lesson: '', origin: 'http://127.0.0.1' })
  expect(await Promise.all([add('first ', 0), add('first ', 0)])).toEqual([6, 6])

  const { appendFile } = await vi.importActual<typeof files>('node:fs/promises')
  vi.mocked(files.appendFile).mockImplementationOnce(async (path) => {
    await appendFile(path, 'sec')
    throw new Error('no space left on device')
  })
  await expect(add('second', 6)).rejects.toThrow('no space')
  expect(await add('second', 6)).toBe(12)
  const path = new URL(films.addressOf('seat')!).pathname.replace('/media/', '')
  expect(readFileSync(join(dataDir, path), 'utf8')).toBe('first second')
})

it('films nothing into the last of the disk, which the rows need', async () => {
  vi.mocked(checkDisk).mockImplementationOnce(() => {
    throw new Error('nearly full')
  })
  const films = filmsIn(dataDir, store)
  const add = () => films.add('third', Buffer.from('piece'), { at: 0, kind: 'mp4', lesson: '', origin: 'http://a' })
  await expect(add()).rejects.toThrow('nearly full')
  expect(await add()).toBe(5)
})

it('goes on with a film, however late its page finds back after a stop of the server', async () => {
  const films = filmsIn(dataDir, store)
  const add = (at: number) =>
    films.add('other', Buffer.from('piece'), { at, kind: 'mp4', lesson: '', origin: 'http://127.0.0.1' })
  await add(0)
  films.finishOthers(new Set())
  expect(await add(5)).toBe(10)

  vi.setSystemTime(Date.now() + 25 * 60 * 60_000)
  films.finishOthers(new Set())
  vi.useRealTimers()
  expect(films.addressOf('other')).toBeUndefined()
})
