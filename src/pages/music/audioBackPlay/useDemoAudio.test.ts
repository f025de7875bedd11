import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { PlayList } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { useDemoAudio } from './useDemoAudio'

const done = vi.hoisted(() => [] as string[])
const player = vi.hoisted(() => ({ tell: undefined as ((state: { paused: boolean }) => void) | undefined }))
vi.mock('@/services/sharedAudio', () => ({
  sharedAudio: {
    set: ([track]) => done.push(`set ${track!.source}`),
    play: () => done.push('play'),
    stop: () => done.push('stop'),
    watch: (_key, run) => (player.tell = run as typeof player.tell),
    unwatch: () => (player.tell = undefined),
  } as Partial<PlayList>,
}))

const track = { source: 'a.mp3', title: '', performer: '', cover: '' }
let answer: unknown
let close: () => void
let load: ReturnType<typeof useDemoAudio>['load']

beforeEach(() => {
  vi.useFakeTimers()
  done.length = 0
  answer = 'a.mp3?OSSAccessKeyId=1'
  fakePhone({
    dialogs: { toast: (text) => done.push(text) },
    request: async () => ({ status: 200, data: answer }),
    onUnload: (run) => void (close = run),
  })
  load = useDemoAudio().load
})
afterEach(() => vi.useRealTimers())

const START = ['set a.mp3?OSSAccessKeyId=1', 'play']
const begin = async () => {
  void load(track)
  await vi.advanceTimersByTimeAsync(1000)
}

it.each([
  ['begins anew when it has paused twice without a sound', [true, true], [...START, ...START]],
  ['goes on waiting after one pause', [true], START],
  ['leaves the pauses of the listener alone', [false, true, true, true], START],
])('%s', async (_case, pauses, expected) => {
  await begin()
  await vi.advanceTimersByTimeAsync(1500)
  for (const paused of pauses) player.tell!({ paused })
  await vi.advanceTimersByTimeAsync(1000)
  expect(done).toEqual(expected)
})

it('never begins twice within two seconds', async () => {
  await begin()
  player.tell!({ paused: true })
  player.tell!({ paused: true })
  await vi.advanceTimersByTimeAsync(1000)
  expect(done).toEqual(START)
  player.tell!({ paused: true })
  await vi.advanceTimersByTimeAsync(1000)
  expect(done).toEqual([...START, ...START])
})

it('stays silent when the page was closed meanwhile', async () => {
  void load(track)
  await vi.advanceTimersByTimeAsync(500)
  close()
  await vi.advanceTimersByTimeAsync(1000)
  expect(done).toEqual([START[0], 'stop'])
})

it('says that there is no signed address', async () => {
  answer = { error: 'no' }
  await begin()
  expect(done).toEqual(['获取视频地址错误'])
})
