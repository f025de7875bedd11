/*
 * Drives `useMedia` and `useVoiceClip` through a fake phone whose pickers, uploads, players and
 * recorder each test can replace. Both run in an effect scope made anew for each test and stopped
 * afterwards, which stands for the life of the component using them. Uploads succeed unless the
 * file's name is in `lost`; toasts gather in `said`, so a test can also demand silence.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import { MEDIA_BASE_URL } from '@/data/config'
import type { AudioPlayer, RecorderOptions, Upload } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { useMedia } from './useMedia'
import { useVoiceClip } from './useVoiceClip'

/**
 * The address expected after an upload: the public base, then the 'a/' that the fake request hands
 * out, then the file's own name.
 */
const at = (name: string) => `${MEDIA_BASE_URL}/a/${name}`
const said: string[] = []
/** Whether to send again what is lost on its way. */
const modal = vi.fn(async () => 'cancel' as 'confirm' | 'cancel')
/** Names of files that don't reach the media store. */
let lost: string[] = []
let scope: EffectScope

const upload: Upload = (_host, { file }) => {
  // Paths such as '_temp/1/a.png' carry a folder, so only their end is compared. Status 0 stands
  // for a broken line.
  const status = lost.some((name) => file.endsWith(name)) ? 0 : 200
  return { finished: Promise.resolve({ status, text: '' }), abort: () => {} }
}
/**
 * `more` is spread last and replaces whole entries: a test that passes its own `dialogs` must
 * bring its own `toast` too.
 */
const phone = (media: NonNullable<Parameters<typeof fakePhone>[0]>['media'], more = {}) =>
  fakePhone({
    media,
    upload,
    request: async () => ({ status: 200, data: { host: 'https://store.example', startsWith: 'a/' } }),
    dialogs: { toast: (text) => said.push(text), modal },
    ...more,
  })

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  said.length = 0
  lost = []
  scope = effectScope()
})
afterEach(() => scope.stop())

describe('pictures', () => {
  it('come in the order of the pick, and what was lost is said', async () => {
    phone({ pickPictures: async () => ['_temp/1/a.png', '_temp/2/b.png', '_temp/3/c.png'] })
    const { pickPictures } = scope.run(useMedia)!
    expect(await pickPictures('album')).toEqual(['a.png', 'b.png', 'c.png'].map((name) => ({ url: at(name) })))
    // `modal` answers 'cancel', so the two lost pictures aren't sent again. The one that arrived
    // is still returned, and the toast counts the other 2.
    lost = ['a.png', 'b.png']
    expect(await pickPictures('album')).toEqual([{ url: at('c.png') }])
    expect(said).toEqual(['上传成功', '2张图片上传失败'])
  })

  it('that nobody wanted after all are no failure', async () => {
    // The code 'cancelled' is what separates a change of mind from the failure in the next test;
    // both give an empty list.
    phone({ pickPictures: () => Promise.reject(Object.assign(new Error(), { code: 'cancelled' })) })
    expect(await scope.run(useMedia)!.pickPictures('camera')).toEqual([])
    expect(said).toEqual([])
  })

  it('that find no room on the phone don’t vanish without a word', async () => {
    phone({ pickPictures: () => Promise.reject(new DOMException('full', 'QuotaExceededError')) })
    expect(await scope.run(useMedia)!.pickPictures('camera')).toEqual([])
    expect(said).toEqual(['读取失败，请检查手机空间后重试'])
  })
})

it('a film that takes too long is called off by the back key, and no longer goes up', async () => {
  // The upload never finishes, so the film's promise can settle only through the back key.
  const abort = vi.fn()
  let pressBack = () => {}
  phone(
    { pickVideo: async () => ({ path: '_temp/1/a.mp4', width: 1, height: 1, duration: 1, size: 1 }) },
    {
      upload: () => ({ finished: new Promise(() => {}), abort }),
      dialogs: {
        toast: (text: string) => said.push(text),
        takeBack: (onBack: () => void) => ((pressBack = onBack), () => {}),
      },
    },
  )
  const film = scope.run(useMedia)!.pickVideo('album')
  // Gives the pick and the request time to get as far as the upload; until `takeBack` has been
  // called, `pressBack` is still the empty function.
  await new Promise((resolve) => setTimeout(resolve, 10))
  pressBack()
  // The film is awaited first in the list, so the number of aborts is read after it has settled.
  expect([await film, said, abort.mock.calls.length]).toEqual([undefined, ['上传失败'], 1])
})

it('plays one clip at a time; a tap on it stops it or starts it again', () => {
  // Sources of the players not yet closed. `ends` holds their pause handlers in the order of
  // creation, so that a test can fire one late.
  const open = new Set<string>()
  const ends: (() => void)[] = []
  let leave = () => {}
  const createPlayer = ({ src = '' } = {}) => {
    open.add(src)
    const on = (event: string, run: () => void) => {
      if (event === 'pause') ends.push(run)
      return () => {}
    }
    return { on, play: async () => {}, close: () => open.delete(src) } as unknown as AudioPlayer
  }
  phone({ createPlayer }, { onHide: (run: () => void) => (leave = run) })
  const { play, playing } = scope.run(useMedia)!
  // The clip marked as playing, then the open players: ['b', 'b'] means that b is marked and
  // nothing else was left open, [''] that all is quiet.
  const sounding = () => [playing.value, ...open]

  play({ url: 'a' })
  play({ url: 'b' })
  // The player of a is already replaced, so its pause must not clear the mark of b.
  ends[0]!() // the first one's end comes late
  expect(sounding()).toEqual(['b', 'b'])
  // With `true` the clip that is playing goes on or starts anew, where a plain tap would stop it.
  play({ url: 'b' }, true)
  expect(sounding()).toEqual(['b', 'b'])
  play({ url: 'b' })
  expect(sounding()).toEqual([''])
  play({ url: 'a' })
  ends.at(-1)!()
  expect(sounding()).toEqual([''])
  play({ url: 'a' })
  leave()
  expect(sounding()).toEqual([''])
})

it('says once that a clip doesn’t come, and nothing of one that was stopped', async () => {
  const lose: (() => void)[] = []
  const createPlayer = () => {
    let refuse = () => {}
    const play = () => new Promise<void>((_, reject) => (refuse = reject))
    const on = (event: string, run: () => void) => {
      // One loss shows up twice, as an error event and as a refused `play`, yet may be told only
      // once.
      if (event === 'error') lose.push(() => (run(), refuse()))
      return () => {}
    }
    return { on, play, close: () => {} } as unknown as AudioPlayer
  }
  phone({ createPlayer })
  const { play, playing } = scope.run(useMedia)!

  play({ url: 'a' })
  // The second tap stops the clip, so the loss that follows belongs to a closed player and stays
  // unsaid.
  play({ url: 'a' })
  lose[0]!()
  await Promise.resolve()
  expect(said).toEqual([])

  play({ url: 'b' })
  lose[1]!()
  await Promise.resolve()
  expect([playing.value, ...said]).toEqual(['', '网络错误，请重试'])
})

describe('a voice clip', () => {
  let files = 0
  // Runs at the start of each recording; a test puts a throwing function here to play a missing
  // microphone.
  let listenFor: (options?: RecorderOptions) => void = () => {}
  /** A microphone that opens late, as after a question to the user. */
  async function record(options?: RecorderOptions) {
    const begin = Date.now()
    listenFor(options)
    await new Promise((resolve) => setTimeout(resolve, 100))
    let stop = () => {}
    const stopped = new Promise<void>((resolve) => (stop = resolve))
    setTimeout(stop, options?.duration)
    // The 100 ms before the microphone opened don't count: a stop after 1200 ms gives 1.1 seconds.
    const finished = stopped.then(() => ({ path: `_temp/${++files}.mp3`, seconds: (Date.now() - begin - 100) / 1000 }))
    return { stop, finished }
  }

  beforeEach(() => {
    // Fakes `Date` along with the timers, so the seconds measured by `record` follow `wait`.
    vi.useFakeTimers()
    files = 0
    phone({ record })
  })
  afterEach(() => vi.useRealTimers())
  const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms)

  it('counts its seconds, and is there once it is uploaded', async () => {
    const { clip, seconds, isRecording, start, stop } = scope.run(() => useVoiceClip())!
    void start()
    expect(isRecording.value).toBe(false)
    // 2700 ms less the 100 for opening leaves 2.6 seconds, shown and stored as 2. The clip stays
    // empty until the upload is through.
    await wait(2700)
    expect([isRecording.value, seconds.value, clip.value]).toEqual([true, 2, { url: '' }])
    stop()
    // Moves no time, but lets the pending promises of recorder and upload run.
    await wait(0)
    expect([isRecording.value, clip.value]).toEqual([false, { url: at('1.mp3'), name: '1.mp3', duration: 2 }])
    expect(said).toEqual(['录音成功'])
  })

  it('ends by itself after five minutes', async () => {
    const { clip, start } = scope.run(() => useVoiceClip())!
    void start()
    // 100 ms to open, 300 seconds of recording and 100 ms to spare. Nobody calls `stop`; the fake
    // recorder ends at the duration it was given.
    await wait(300_200)
    expect(clip.value.duration).toBe(300)
  })

  it('stays when the next one is lost on its way', async () => {
    const { clip, start, stop } = scope.run(() => useVoiceClip())!
    void start()
    await wait(1200)
    stop()
    await wait(0)
    const first = clip.value
    lost = ['2.mp3']
    void start()
    await wait(3200)
    stop()
    await wait(0)
    // The very same object: a failed successor must not touch the earlier clip.
    expect(clip.value).toBe(first)
    expect(said).toEqual(['录音成功', '录音失败'])
  })

  it('is sent again when the line broke, for who doesn’t give it up', async () => {
    const { clip, start, stop } = scope.run(() => useVoiceClip())!
    lost = ['1.mp3']
    // The line is back before the user confirms, so the second sending of the same file arrives.
    // The mock answers this way once, then cancels again.
    modal.mockImplementationOnce(async () => {
      lost = []
      return 'confirm'
    })
    void start()
    await wait(1200)
    stop()
    await wait(0)
    expect([clip.value.url, said]).toEqual([at('1.mp3'), ['录音成功']])
  })

  it('is nothing when the finger left before the phone listened, and can be tried again', async () => {
    const { clip, isRecording, start, stop } = scope.run(() => useVoiceClip())!
    void start()
    // Comes within the 100 ms in which the microphone is still opening. The recording must end as
    // soon as it begins, without a clip or a toast.
    stop()
    await wait(200)
    expect([isRecording.value, clip.value.url, said.length]).toEqual([false, '', 0])
    void start()
    await wait(1200)
    expect(isRecording.value).toBe(true)
  })

  it('is emptied when the recorder fails', async () => {
    const { clip, isRecording, start } = scope.run(() => useVoiceClip())!
    clip.value = { url: 'old' }
    listenFor = () => {
      // Puts the harmless function back before throwing, since `beforeEach` doesn't reset it and
      // later recordings would fail too.
      listenFor = () => {}
      throw new Error('no microphone')
    }
    await start()
    expect([isRecording.value, clip.value, said]).toEqual([false, { url: '' }, ['录音失败请重试']])
  })

  it('is still uploaded after its dialog was closed', async () => {
    const { clip, start } = scope.run(() => useVoiceClip())!
    void start()
    await wait(1200)
    // Stopping the scope ends the recording, as nothing here calls `stop`, but the upload that
    // follows must still fill the clip.
    scope.stop()
    await wait(0)
    expect(clip.value.url).toBe(at('1.mp3'))
  })
})
