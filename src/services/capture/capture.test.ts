import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { MEDIA_BASE_URL, WEB_HOST } from '@/data/config'
import type { OnProgress, Recording, Upload } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { startAudioCapture, startVideoCapture, stopAudioCapture, uploadImg, uploadSingleFile } from '.'

const host = 'https://store.example'
let policies = 0
const request = vi.fn(async (_options: { url: string }): Promise<{ status: number; data: unknown }> => {
  const data = { startsWith: `a/${++policies}/`, policy: 'p', OSSAccessKeyId: 'id', signature: 's', host }
  return { status: 200, data }
})
let status = 200
const upload = vi.fn<Upload>(() => ({ finished: Promise.resolve({ status, text: '' }), abort: () => {} }))

const phone = (media: Parameters<typeof fakePhone>[0] = {}) => fakePhone({ request, upload, ...media })

beforeEach(() => {
  setActivePinia(createPinia())
  vi.clearAllMocks()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  policies = 0
  status = 200
  phone()
})

describe('the upload of a file', () => {
  it('has a policy of its own and sends its fields in the order that is signed', async () => {
    expect(await uploadSingleFile('_doc/x.aac', 'x.aac')).toEqual({ code: 200, url: `${MEDIA_BASE_URL}/a/1/x.aac` })
    expect(await uploadSingleFile('_doc/1', '第 #1.png')).toMatchObject({ url: `${MEDIA_BASE_URL}/a/2/第 %231.png` })
    expect(request.mock.calls.map(([{ url }]) => url)).toEqual(Array(2).fill(`${WEB_HOST}/tolvFileProxy/policy`))
    const fields = [
      ['OSSAccessKeyId', 'id'],
      ['signature', 's'],
      ['policy', 'p'],
      ['key', 'a/1/x.aac'],
      ['startsWith', 'a/1/'],
      ['success_action_status', '200'],
    ]
    expect(upload.mock.calls[0]!.slice(0, 2)).toEqual([
      host,
      { fields, file: '_doc/x.aac', field: 'file', fileName: 'file' },
    ])
  })

  it.each([
    ['a refusal', { error: 'busy' }],
    ['an error page', '<html>'],
  ])('is not tried after %s in place of a policy', async (_case, data) => {
    request.mockResolvedValueOnce({ status: 500, data })
    await expect(uploadSingleFile('_doc/x', 'x')).rejects.toEqual({ code: 300, data })
    expect(upload).not.toHaveBeenCalled()
  })

  it('fails when the store refuses it', async () => {
    status = 403
    await expect(uploadSingleFile('_doc/x', 'x')).rejects.toEqual({ code: 300, data: { code: 300 } })
  })

  it('tells its progress every 200 ms, and nothing after its end', async () => {
    vi.useFakeTimers()
    let hear: OnProgress = () => {}
    let finish = (_answer: { status: number; text: string }) => {}
    upload.mockImplementationOnce((_url, _form, options) => {
      hear = options!.onProgress!
      return { finished: new Promise((resolve) => (finish = resolve)), abort: () => {} }
    })
    const seen: number[] = []
    const done = uploadSingleFile('_doc/x', 'x', (percent) => seen.push(percent))
    await vi.advanceTimersByTimeAsync(0)
    for (let sent = 0; sent < 10; sent++) {
      hear({ done: sent, total: 9 })
      await vi.advanceTimersByTimeAsync(50)
    }
    expect(seen).toEqual([33, 77])
    finish({ status: 200, text: '' })
    await done
    await vi.advanceTimersByTimeAsync(500)
    expect(seen).toEqual([33, 77])
    vi.useRealTimers()
  })
})

it('uploads a film under its own name', async () => {
  phone({ media: { recordVideo: async () => '_temp/1/film.mp4' } })
  expect(await startVideoCapture()).toMatchObject({ url: `${MEDIA_BASE_URL}/a/1/film.mp4` })
})

it('uploads picked pictures in their order, with endings in small letters', async () => {
  const names = ['IMG_1.JPG', 'a.b.PNG', 'c.jpeg']
  phone({ media: { pickPictures: async () => names.map((name, i) => `_temp/${i}/${name}`) } })
  const uploaded = (await uploadImg()).map(({ url }) => url.split('/').at(-1))
  expect(uploaded).toEqual(['IMG_1.jpg', 'a.b.png', 'c.jpeg'])

  upload.mockReturnValueOnce({ finished: Promise.resolve({ status: 0, text: '' }), abort: () => {} })
  await expect(uploadImg()).rejects.toMatchObject({ code: 300 })

  const cancelled = Object.assign(new Error(), { code: 'cancelled' })
  phone({ media: { pickPictures: () => Promise.reject(cancelled) } })
  await expect(uploadImg()).rejects.toBe(cancelled)
})

describe('a sound', () => {
  /** One microphone, opened late, as after a question to the user. */
  function microphone() {
    let busy = false
    const record = async (): Promise<Recording> => {
      if (busy) throw Object.assign(new Error(), { code: 'busy' })
      busy = true
      await new Promise((resolve) => setTimeout(resolve, 5))
      let stop = () => {}
      const finished = new Promise<void>((resolve) => (stop = resolve)).then(() => {
        busy = false
        return { path: '_doc/1.mp3', seconds: 1 }
      })
      return { stop, finished }
    }
    phone({ media: { record } })
  }

  it('is recorded until it is stopped, also when that is asked at once', async () => {
    microphone()
    stopAudioCapture()
    const clip = startAudioCapture(undefined, false)
    stopAudioCapture()
    expect(await clip).toEqual({ filePath: '_doc/1.mp3', fileName: '1.mp3' })
    expect(upload).not.toHaveBeenCalled()

    const uploaded = startAudioCapture()
    stopAudioCapture()
    expect(await uploaded).toEqual({ code: 200, url: `${MEDIA_BASE_URL}/a/1/1.mp3` })
  })

  it('can still be stopped after a second one was refused', async () => {
    microphone()
    const clip = startAudioCapture(undefined, false)
    await expect(startAudioCapture()).rejects.toMatchObject({ code: 'busy' })
    stopAudioCapture()
    expect(await clip).toMatchObject({ fileName: '1.mp3' })
  })
})
