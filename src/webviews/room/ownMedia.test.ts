// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ownMedia } from './ownMedia'

/**
 * `ownMedia` puts its own functions in place of the three handlers, so a test plays the phone by
 * calling them.
 */
class FakeTrack {
  isOn = true
  muted = false
  onended = () => {}
  onmute = () => {}
  onunmute = () => {}
  stop = () => void (this.isOn = false)
}
let opened: FakeTrack[]
/** Why the phone gives none, if so. */
let refusal: string
let told: [string, boolean][]
let own: ReturnType<typeof ownMedia>

beforeEach(() => {
  vi.useFakeTimers()
  opened = []
  told = []
  refusal = ''
  const getUserMedia = async () => {
    if (refusal) throw new DOMException('', refusal)
    const track = new FakeTrack()
    opened.push(track)
    return { getTracks: () => [track], getAudioTracks: () => [] }
  }
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } })
  // Notes what `sends` answers at the moment of each change, not afterwards.
  own = ownMedia((kind) => told.push([kind, own.sends(kind)]))
})
afterEach(() => {
  own.close()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})
/**
 * Lets waiting promises run without moving the clock, so a hint's timer stays pending.
 */
const settle = () => vi.advanceTimersByTimeAsync(0)

it('a camera that was tapped twice can be turned off', async () => {
  // Both taps find no track yet, so both open one; the later to arrive stops the earlier.
  await Promise.all([own.toggle('video'), own.toggle('video')])
  await own.toggle('video')
  expect(opened.map(({ isOn }) => isOn)).toEqual([false, false])
})

it('a microphone that the phone takes away is opened again, at once or when the page is seen again', async () => {
  await own.toggle('audio')
  opened[0]!.onended()
  await settle()
  expect([opened.length, own.sends('audio')]).toEqual([2, true])

  refusal = 'NotReadableError'
  opened[1]!.onended()
  await settle()
  expect(told.at(-1)).toEqual(['audio', false])
  await own.toggle('audio') // in vain, as long as the call rings
  refusal = ''
  // Neither refusal removed the microphone from `lost`, so being seen again is enough to open it.
  document.dispatchEvent(new Event('visibilitychange'))
  await settle()
  expect(told.at(-1)).toEqual(['audio', true])

  // what its owner has turned off stays off
  await own.toggle('audio')
  // The successful start cleared `lost`, so there is nothing to take back.
  document.dispatchEvent(new Event('visibilitychange'))
  await settle()
  expect(own.sends('audio')).toBe(false)
})

it('says so while the phone mutes it', async () => {
  await own.toggle('audio')
  for (const muted of [true, false]) {
    opened[0]!.muted = muted
    // One function serves both handlers and reads `muted`, so calling `onmute` also stands for the
    // end of muting.
    opened[0]!.onmute()
    expect(told.at(-1)).toEqual(['audio', !muted])
    expect(!!own.hint.value).toBe(muted)
  }
})

// The last name has no entry in `REFUSALS` and gets the fallback text.
it.each([
  ['NotAllowedError', '请允许使用麦克风后再试'],
  ['NotReadableError', '麦克风正被其他应用占用，请关掉后再试'],
  ['NotFoundError', '没有找到麦克风'],
])('says why it does not open: %s', async (name, text) => {
  refusal = name
  await own.toggle('audio')
  expect(own.hint.value).toBe(text)
  // Past the 6000 ms for which a refusal is told.
  await vi.advanceTimersByTimeAsync(10_000)
  expect(own.hint.value).toBe('')
})
