// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { effectScope, nextTick, shallowRef } from 'vue'
import type { Somebody } from '@/data/rooms'
import { fakePhone } from '@/phone/fake'
import { useFilm } from './film'

/**
 * The voices that are connected at this moment: `disconnect` takes them out again.
 */
const heard = new Set<unknown>()
vi.stubGlobal(
  'MediaStream',
  class {
    constructor(readonly tracks: unknown[] = []) {}
    getVideoTracks = () => []
    getAudioTracks = () => []
  },
)
vi.stubGlobal(
  'AudioContext',
  class {
    createMediaStreamDestination = () => ({ stream: new MediaStream() })
    createMediaStreamSource = ({ tracks: [voice] }: { tracks: unknown[] }) => ({
      connect: () => heard.add(voice),
      disconnect: () => heard.delete(voice),
    })
    close = async () => {}
  },
)
vi.stubGlobal(
  'MediaRecorder',
  class {
    static isTypeSupported = () => true
    state = 'inactive'
    onstop = () => {}
    ondataavailable = (_event: { data: Blob }) => {}
    start = () => void (this.state = 'recording')
    stop() {
      this.state = 'inactive'
      // Stopping hands out three pieces before `onstop`, so a film that ends has several still to
      // upload at once.
      for (let i = 0; i < 3; i++) this.ondataavailable({ data: new Blob(['piece']) })
      this.onstop()
    }
  },
)
/**
 * `vi.mock` is moved above the imports, so its factory can only use what `vi.hoisted` has made
 * before them.
 */
const { painted } = vi.hoisted(() => ({ painted: vi.fn() }))
vi.mock('./paint', () => ({ paint: painted }))
// The stream is made at the call, when the stubbed class is in place.
HTMLCanvasElement.prototype.captureStream = () => new MediaStream()

it('films from the moment two are there, and says so until it ends, also to somebody who is left alone', async () => {
  const there = (...ids: string[]) =>
    ids.map((id) => ({ id, lessons: [], isLost: id === 'lost' }) as unknown as Somebody)
  const people = shallowRef(there('me', 'lost'))
  // Owns the watchers of `useFilm` outside a component; stopping it ends them.
  const scope = effectScope()
  const film = scope.run(() => useFilm({ seat: '', people, own: {}, streams: new Map() }))!
  film.shoot('lesson')
  const seen = []
  // Somebody who is lost doesn't count as the second person, so filming begins with the pupil. It
  // then goes on when `me` is left alone, until `shoot(undefined)`.
  for (const now of [there('me', 'lost'), there('me', 'pupil'), there('me')]) {
    people.value = now
    await nextTick()
    seen.push(film.isRunning.value)
  }
  expect(seen).toEqual([false, true, true])
  film.shoot(undefined)
  await nextTick()
  expect(film.isRunning.value).toBe(false)
  scope.stop()
})

it('shows and hears nobody who waits for the next lesson, and guests in both', async () => {
  vi.useFakeTimers()
  const somebody = (id: string, ...lessons: string[]) => ({ id, lessons }) as Somebody
  // A guest has no lessons and belongs to each of them, while `early` is only in the next one and
  // doesn't count for this film.
  const [guest, early] = [somebody('guest'), somebody('early', 'next')]
  const people = shallowRef([somebody('me', 'lesson'), early])
  // `early` has a voice as well, so its absence from `heard` comes from the lesson and not from a
  // missing stream.
  const streams = new Map(['guest', 'early', 'pupil'].map((id) => [id, { getAudioTracks: () => [id] }]))
  const scope = effectScope()
  const film = scope.run(() => useFilm({ seat: '', people, own: {}, streams: streams as never }))!
  film.shoot('lesson')
  await nextTick()
  expect(film.isRunning.value).toBe(false)

  const pupil = somebody('pupil', 'lesson', 'next')
  people.value = [...people.value, guest, pupil]
  await nextTick()
  vi.advanceTimersByTime(100)
  // The second argument of `paint` is the list of those who are shown.
  const shown = () => painted.mock.lastCall![1].map(({ id }: Somebody) => id)
  expect([shown(), [...heard]]).toEqual([
    ['me', 'guest', 'pupil'],
    ['guest', 'pupil'],
  ])
  scope.stop()
  vi.useRealTimers()
})

it.each([
  ['waits for the last pieces as long as they arrive', true, 24_000],
  ['doesn’t wait for a dead line', false, 10_000],
])('who leaves %s', async (_how, ok, ms) => {
  vi.useFakeTimers()
  let size = 0
  const request = async () => {
    // Each request takes 8 seconds. The three pieces go one after another, which makes 24 seconds
    // when they arrive; when they are refused, the wait ends after 10.
    await new Promise((resolve) => setTimeout(resolve, 8000))
    // Each piece is five bytes long, so the size in the reply grows by 5, as the total of what has
    // arrived.
    return { status: ok ? 200 : 502, data: { size: (size += 5) } }
  }
  fakePhone({ request })
  const scope = effectScope()
  const people = shallowRef([{ lessons: [] }, { lessons: [] }] as unknown as Somebody[])
  const film = scope.run(() => useFilm({ seat: '', people, own: {}, streams: new Map() }))!
  film.shoot('lesson')
  await nextTick()
  let isOver = false
  // Not awaited, because the promise can settle only when the fake time below is moved on.
  void film.finish().then(() => (isOver = true))
  // Looks 100 ms before the expected moment and 100 ms after it, so ending too early fails as well
  // as ending too late.
  await vi.advanceTimersByTimeAsync(ms - 100)
  expect(isOver).toBe(false)
  await vi.advanceTimersByTimeAsync(200)
  expect(isOver).toBe(true)
  scope.stop()
  vi.useRealTimers()
})
