import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import { useNotes } from './useNotes'

let files = 0
let end: { stop(): void; fail(): void }
let hide = () => {}
let uploads: string[]
let lost: string[]
let film: { play(): Promise<void>; pause(): void }
let notes: ReturnType<typeof useNotes>

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  files = 0
  uploads = []
  lost = []
  fakePhone({
    media: {
      async record() {
        const path = `_temp/${++files}.mp3`
        let stop = () => {}
        const finished = new Promise<{ path: string; seconds: number }>((resolve, reject) => {
          stop = () => resolve({ path, seconds: 0 })
          end = { stop, fail: () => reject(new Error('no room')) }
        })
        return { stop, finished }
      },
    },
    onHide: (run) => void (hide = run),
    dialogs: { toast: () => {} },
    request: async () => ({ status: 200, data: { host: 'https://store.example', startsWith: '' } }),
    upload: (_host, { file }) => {
      uploads.push(file)
      return { finished: Promise.resolve({ status: lost.includes(file) ? 0 : 200, text: '' }), abort() {} }
    },
  })
  film = { play: vi.fn(async () => {}), pause: vi.fn() }
  notes = useNotes(() => film)
})
afterEach(() => vi.useRealTimers())

async function say(seconds: number) {
  await notes.record()
  await vi.advanceTimersByTimeAsync(1000 * seconds)
  await notes.record()
}
const lengths = async () => (await notes.upload()).map(({ time }) => time)

it('every recording is a note with its own length, and the film stands still meanwhile', async () => {
  await say(3)
  expect([film.pause, film.play].map((call) => vi.mocked(call).mock.calls.length)).toEqual([1, 1])
  await say(5)
  expect(await lengths()).toEqual([3, 5])
})

it('a slip of the finger is none', async () => {
  await say(0.5)
  expect([await lengths(), notes.begun()]).toEqual([[], false])
})

it('one that is under way is sent too, but not after "重新录制"', async () => {
  await say(3)
  await notes.record()
  await vi.advanceTimersByTimeAsync(2000)
  expect(await lengths()).toEqual([3, 2])
  await notes.record()
  await notes.restart()
  expect([await lengths(), notes.isRecording.value, notes.seconds.value]).toEqual([[], false, 0])
})

it('goes on after a recording was cut off by a full phone or by leaving the app', async () => {
  await notes.record()
  end.fail()
  await vi.advanceTimersByTimeAsync(0)
  expect(notes.isRecording.value).toBe(false)
  await notes.record()
  await vi.advanceTimersByTimeAsync(4000)
  hide()
  await vi.advanceTimersByTimeAsync(0)
  expect(notes.isRecording.value).toBe(false)
  await say(2)
  expect(await lengths()).toEqual([4, 2])
})

it('uploads again only what was lost', async () => {
  await say(1)
  await say(2)
  lost = ['_temp/2.mp3']
  await expect(notes.upload()).rejects.toBeDefined()
  lost = []
  expect(await lengths()).toEqual([1, 2])
  expect(uploads).toEqual(['_temp/1.mp3', '_temp/2.mp3', '_temp/2.mp3'])
})
