/*
 * Drives one voice clip against a fake phone whose engine and uploader write each call into
 * `calls`, so a test can check their order as well as the result. Time is faked too: `say`
 * records, lets the clip's own one-second clock tick, and pauses. `refusal` makes the engine
 * reject an `End`, and `isLost` makes an upload fail; both are set back before each test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { SoundEngine } from '@/phone/plugins/contract'
import { fakePhone } from '@/phone/fake'
import { useClip } from './clip'

let calls: string[]
let refusal: { code: string } | undefined
let isLost: boolean
let clip: ReturnType<typeof useClip>

/** Writes down what is asked of it. */
const engine = new Proxy({} as SoundEngine, {
  // The engine is handed out by an async function, and a promise asks its result for `then`. If
  // the proxy gave a function there, it would be called as a thenable that never resolves, and
  // every `await engine` would hang.
  get: (_, name: string) =>
    name === 'then'
      ? undefined
      : async () => {
          calls.push(name === 'StartMicroPhone' ? 'open' : name.replace('SoundEngineRecordToMp3', ''))
          // The call is written down before it throws, so a refused `End` still counts as asked.
          if (name.startsWith('End') && refusal) throw refusal
        },
})

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  calls = []
  refusal = undefined
  isLost = false
  fakePhone({
    plugins: { create: async () => engine as never },
    files: { root: async () => ({ fullPath: '/_downloads/' }) as never },
    request: async () => ({ status: 200, data: { host: 'https://store.example', startsWith: '' } }),
    upload: () => {
      calls.push('upload')
      return { finished: Promise.resolve({ status: isLost ? 0 : 200, text: '' }), abort() {} }
    },
  })
  clip = useClip()
})
afterEach(() => vi.useRealTimers())

async function say(seconds: number) {
  await clip.record()
  await vi.advanceTimersByTimeAsync(1000 * seconds)
  await clip.pause()
}

it('goes on after a pause, and its file is complete before it is uploaded', async () => {
  await say(3)
  await say(2)
  expect((await clip.upload())!.time).toBe(5)
  expect(calls).toEqual(['open', 'Start', 'Pause', 'open', 'Resume', 'Pause', 'End', 'upload'])
})

it('stays for another try when its upload fails', async () => {
  await say(3)
  isLost = true
  // The recording was already ended when the upload failed, so the second try skips `End` and only
  // sends the file again.
  await expect(clip.upload()).rejects.toBeDefined()
  isLost = false
  expect((await clip.upload())!.time).toBe(3)
  expect(calls.filter((call) => call === 'End')).toHaveLength(1)
})

it('is nothing when it was a slip of the finger, was discarded or had no sound', async () => {
  // The clock hasn't ticked after half a second, so `seconds` is still 0 and the pause itself
  // discards the clip.
  await say(0.5)
  expect(await clip.upload()).toBeUndefined()
  await say(3)
  await clip.discard()
  expect([await clip.upload(), clip.seconds.value]).toEqual([undefined, 0])
  await say(3)
  // With this code the clip forgets its name before it rejects, so the next upload finds nothing
  // and doesn't ask the engine again.
  refusal = { code: 'missing' }
  await expect(clip.upload()).rejects.toBe(refusal)
  expect([await clip.upload(), clip.seconds.value]).toEqual([undefined, 0])
})
