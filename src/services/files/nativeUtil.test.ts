/*
 * Runs the phone bridges, and the play records built on them, against a fake phone whose files
 * live in memory. The mocks are cleared and the phone is set up anew before each test, but the
 * file system is one object for the whole run. Files of one test can therefore still be there in
 * the next, which is why the tests keep to paths of their own.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { files, storage, type AudioOptions, type AudioPlayer, type Plugins } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { memoryFiles } from '@/phone/files/memory'
import { textFiles } from '@/phone/plugins/textFiles'
import { initFileSystem, loadPlayRecord, saveMsPlayRecordQueue } from '../ioSystemAPI'
import { OriginFileHandler } from '../textFiles'
import * as nativeUtil from './nativeUtil'

const memory = memoryFiles()
const plugin = textFiles(memory.files, async (text) => text)
const create = vi.fn(async () => plugin) as unknown as Plugins['create']
const toast = vi.fn()
const createPlayer = vi.fn((_options?: AudioOptions) => ({}) as AudioPlayer)

beforeEach(() => {
  vi.clearAllMocks()
  fakePhone({ ...memory, plugins: { create }, dialogs: { toast }, media: { createPlayer } })
})

it.each([
  [null, 'android'],
  ['android', 'android'],
  ['ios', 'ios'],
] as const)('takes the system %s for %s', (stored, system) => {
  if (stored) storage.set('osName', stored)
  expect(nativeUtil.getOsType()).toBe(system)
})

it('writes and reads large texts through one plugin object, and reads "" where nothing is', async () => {
  // Each repeat has characters of three, four and one bytes in UTF-8, 160,000 bytes in all, so a
  // text cut or joined in the middle of a character would not compare equal.
  const text = '音😀\n'.repeat(20_000)
  await nativeUtil.writeFile('/_doc/', 'dump.json', text)
  expect(await nativeUtil.readFile('/_doc/', 'dump.json')).toBe(text)
  expect(await nativeUtil.readFile('/_doc/', 'none')).toBe('')
  // The bridge above turns a failed read into ""; the handler below it still rejects and tells the
  // reason.
  await expect(OriginFileHandler.readFile('/_doc/none')).rejects.toMatchObject({ code: 'missing' })
  await expect(nativeUtil.writeFile('/_www/', 'x', '')).rejects.toBeUndefined()
  expect(create).toHaveBeenCalledOnce()
  // A backslash followed by "n" or "t" is dropped as a pair, while the real line break at the end
  // stays.
  expect(OriginFileHandler.decodeFromC('a\\nb\\tc\n')).toBe('abc\n')
})

it('lists folders, and shows as many names as fit', async () => {
  // Counting from 10 gives each name two digits, so that "record-10," and its like are all 10
  // characters long.
  for (let i = 0; i < 30; i++) await files.write(`_downloads/list/record-${i + 10}`, '')
  const folder = await nativeUtil.getDirectoryFromEntry(await nativeUtil.getAppFolder('PUBLIC_DOWNLOADS'), 'list')
  expect(await nativeUtil.readFileList(folder)).toHaveLength(30)
  const [text, options] = toast.mock.lastCall!
  expect(text).toMatch(/^文件有：record-10,record-11,.*,$/)
  // The heading has 4 characters. After 19 names the text has 194, still below 200, so a 20th is
  // added and makes it 204; then the adding stops.
  expect(text).toHaveLength(4 + 10 * 20)
  expect(options).toEqual({ icon: 'none', ms: 2200 })

  expect(await nativeUtil.getFilesFromLocalPath('_downloads/list')).toHaveLength(30)
  expect(await nativeUtil.getFilesFromLocalPath('_downloads/list/record-10')).toEqual([])
  expect(await nativeUtil.getFilesFromLocalPath('_downloads/none')).toEqual([])
  await expect(nativeUtil.getAppFolder('HOME' as never)).rejects.toBe('unknown tag type: HOME')
})

it('counts a missing file as deleted', async () => {
  await files.write('_doc/a.zip', '')
  // The second round finds nothing to delete and must still answer true.
  for (const _again of [1, 2]) expect(await nativeUtil.deleteFileByLocalPath('_doc/a.zip')).toBe(true)
  expect(await files.find('_doc/a.zip')).toBeNull()
})

it.each([
  [200, 'success'],
  [404, 'error'],
])('a download answered with %i is a %s', async (status, word) => {
  fakePhone({ download: () => ({ finished: Promise.resolve({ status }), abort: () => {} }) })
  // A failed download rejects with a plain string; catching it lets both cases be compared in the
  // same way.
  const said = await nativeUtil.downloadFile('https://x.example/a', 'a').catch((text) => text)
  expect(said).toBe(`download https://x.example/a ${word}`)
})

it('makes players whose volume is never 0', async () => {
  await nativeUtil.loadAudioPlayer('a.mp3', { volume: 0, loop: true, title: '' })
  // The volume of 0 and the empty title are filtered out before the player is made, so neither key
  // arrives.
  expect(createPlayer).toHaveBeenCalledWith({ src: 'a.mp3', loop: true })
})

it('keeps sample play records by their key', async () => {
  // The second call meets a folder that exists already, which must not be an error.
  for (const _again of [1, 2]) await initFileSystem()
  expect(await loadPlayRecord()).toBe('')
  await saveMsPlayRecordQueue()
  expect(JSON.parse(await loadPlayRecord())).toHaveLength(2)
  expect(await loadPlayRecord('other')).toBe('')
})
