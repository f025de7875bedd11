import { createCipheriv } from 'node:crypto'
import { afterEach, describe, expect, it, vi } from 'vitest'
import { files, type Plugins, type ScreenRecord } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { memoryFiles } from '@/phone/files/memory'
import { decipher } from '@/phone/plugins/cipher'
import { textFiles } from '@/phone/plugins/textFiles'
import { commonAPI } from './commonAPI'
import { deleteFile, loadMusicFile, readFile, writeFile } from './files'
import { ScreenRecorder } from './screenRecorder'

const create = (plugin: object) => (async () => plugin) as unknown as Plugins['create']
afterEach(() => void vi.useRealTimers())

describe('files', () => {
  it('are written whole, and read as "" when missing', async () => {
    const text = '音😀'.repeat(10_000)
    expect(await writeFile('/_documents/', 'u1_1.r', text)).toBe('/_documents/u1_1.r')
    expect(await readFile('/_documents/', 'u1_1.r')).toBe(text)
    for (const _again of [1, 2]) await deleteFile('/_documents/u1_1.r')
    expect(await readFile('/_documents/', 'u1_1.r')).toBe('')
    await expect(writeFile('/_www/', 'a', '')).rejects.toMatchObject({ code: 'forbidden' })
  })

  it('of scores are deciphered, and rejected when missing or broken', async () => {
    const cipher = { scoreKey: 'abcdefgh', scoreIv: '12345678' }
    const memory = memoryFiles()
    const texts = textFiles(memory.files, (text) => decipher(text, cipher))
    fakePhone({ ...memory, plugins: { create: create(texts) } })
    const des = createCipheriv('des-ede3-cbc', cipher.scoreKey.repeat(3), cipher.scoreIv)
    const text = des.update('{"svg":"a.png","score":{"version":"茉莉"}}', 'utf8', 'base64') + des.final('base64')
    await files.write('_documents/cloudMusicXML/a.d', text)
    await files.write('_documents/cloudMusicXML/b.d', text.slice(0, 40))
    expect(await loadMusicFile('/_documents/cloudMusicXML/a.d')).toEqual({ svg: 'a.png', score: { version: '茉莉' } })
    await expect(loadMusicFile('/_documents/cloudMusicXML/b.d')).rejects.toThrow()
    await expect(loadMusicFile('/_documents/cloudMusicXML/c.d')).rejects.toMatchObject({ code: 'missing' })
  })
})

it('films from a confirmed start to a confirmed stop, and leaves the album a moment', async () => {
  vi.useFakeTimers()
  const asked: unknown[] = []
  let errorCode = '0'
  let answer = (_text: string) => {}
  const perform = (action: string) => async (delay?: string) => {
    asked.push(action, delay)
    answer(JSON.stringify({ action: 'other', errorCode: '1' }))
    answer(JSON.stringify({ action, errorCode }))
  }
  const plugin: Partial<ScreenRecord> = {
    setEventObserver: async ({ RecordScreenCallback }) => void (answer = RecordScreenCallback!),
    GetRecordScreenPermission: async () => void asked.push('permission'),
    StartRecordScreen: perform('start'),
    EndRecordScreen: perform('stop'),
  }
  fakePhone({ plugins: { create: create(plugin) } })
  const recorder = new ScreenRecorder()
  await expect(recorder.startRecord(0, '')).rejects.toThrow()
  for (const _again of [1, 2]) await recorder.init()
  await recorder.startRecord(3500, 'C大调音阶')
  const stopped = vi.fn()
  void recorder.stopRecord().then(stopped)
  await vi.advanceTimersByTimeAsync(1999)
  expect(stopped).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(stopped).toHaveBeenCalled()
  errorCode = '1'
  await expect(recorder.stopRecord()).rejects.toBeUndefined()
  const order = '{"title":"C大调音阶","delayStr":3500,"message":"Vexa陪练APP"}'
  expect(asked).toEqual(['permission', 'start', order, 'stop', undefined, 'stop', undefined])
})

it('drops calls that follow too soon', () => {
  vi.useFakeTimers()
  const run = vi.fn()
  const throttled = commonAPI.throttle(run, 1500)
  for (const wait of [0, 700, 800, 1]) {
    vi.advanceTimersByTime(wait)
    throttled(wait)
  }
  expect(run.mock.calls).toEqual([[0], [1]])
})
