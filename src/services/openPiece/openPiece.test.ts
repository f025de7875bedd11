import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { device, files, storage, type Webview } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { isScoreReady, libraryPiece, localPiece, openPiece, syllabusPiece, type Opening } from '.'

const done: string[] = []
vi.mock('../sync/inStep', () => ({ queueRunUpload: () => done.push('sent') }))
const closers: (() => void)[] = []
let top: string | undefined
let granted = true
let pressBack = () => {}
const PHONE = device.info()

/** A phone that puts the score page on top when the test says so. */
function phone(osName: 'android' | 'ios' = 'android') {
  const view = {
    id: 'MUSIC_WEBVIEW',
    set: vi.fn(),
    show: vi.fn(),
    onClose: (run: () => void) => closers.push(run),
  } as unknown as Webview
  fakePhone({
    webviews: {
      create: () => {
        done.push('load')
        return view
      },
      top: () => (top ? view : undefined),
    },
    device: {
      info: () => ({ ...PHONE, osName }),
      lockOrientation: (to) => done.push(to),
      setFullScreen: (on) => done.push(on ? 'full' : 'not full'),
    },
    dialogs: {
      toast: (text) => done.push(text),
      modal: async () => 'cancel',
      takeBack: (onBack) => ((pressBack = onBack), () => {}),
    },
    permissions: {
      state: async () => (granted ? 'authorized' : 'denied'),
      request: async (names) => {
        const none: string[] = []
        return { granted: granted ? names : none, deniedPresent: granted ? none : names, deniedAlways: none }
      },
    },
  })
}

const piece = (deviceType: 'phone' | 'iPad' = 'phone') => ({ ...syllabusPiece('Flute-sy-1-1-1'), deviceType })

/** Opens a piece and lets that many polls go by; afterwards the page is on top. */
async function open(opening?: Opening, polls = 1, deviceType?: 'phone' | 'iPad') {
  const opened = openPiece(piece(deviceType), opening)
  await vi.advanceTimersByTimeAsync(200 + (polls - 1) * 50)
  top = 'MUSIC_WEBVIEW'
  await vi.advanceTimersByTimeAsync(1000)
  return opened
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'info').mockImplementation(() => {})
  setActivePinia(createPinia())
  done.length = closers.length = 0
  top = undefined
  granted = true
  phone()
})
afterEach(() => vi.useRealTimers())

describe('by device', () => {
  const turned = ['full', 'landscape-primary']
  it.each([
    ['an iPhone turns first', 'ios', 'phone', {}, [...turned, 'load']],
    ['an Android phone leaves the turning to the page', 'android', 'phone', {}, ['full', 'load']],
    ['an Android phone that projects', 'android', 'phone', { projection: true }, [...turned, 'full', 'load']],
    ['a tablet', 'ios', 'iPad', { turnsTablet: true }, ['load']],
    ['a tablet that projects', 'ios', 'iPad', { projection: true, turnsTablet: true }, [...turned, 'load']],
    ['a tablet that projects, from the albums', 'ios', 'iPad', { projection: true }, ['load']],
  ] as const)('%s', async (_case, system, deviceType, opening, expected) => {
    phone(system)
    expect(await open(opening, 1, deviceType)).toBe(true)
    expect(done).toEqual(expected)
  })
})

describe('on an Android phone', () => {
  const loads = () => done.filter((step) => step === 'load').length

  it.each([
    ['loads once', {}, 6, 1],
    ['loads again every 500 ms', { insists: true }, 25, 3],
  ])('%s', async (_case, opening, polls, expected) => {
    await open(opening, polls)
    expect(loads()).toBe(expected)
  })

  it('loads nothing when the page is on top already', async () => {
    top = 'MUSIC_WEBVIEW'
    await open()
    expect(loads()).toBe(0)
  })

  it('does not open again what the user has left before it was on top', async () => {
    void openPiece(piece(), { insists: true })
    await vi.advanceTimersByTimeAsync(300)
    closers.forEach((run) => run())
    await vi.advanceTimersByTimeAsync(2000)
    expect(loads()).toBe(1)
  })

  it('loads a piece that never came on top no more once another one is chosen', async () => {
    void openPiece(piece(), { insists: true })
    await vi.advanceTimersByTimeAsync(300)
    void openPiece({ ...piece(), musicScoreId: 'Flute-sy-1-1-2' }, { insists: true })
    await vi.advanceTimersByTimeAsync(2000)
    expect(storage.get('LOAD_MUSIC_PARAMS')).toMatchObject({ musicScoreId: 'Flute-sy-1-1-2' })
  })
})

it.each([
  ['tells the opener', { onClose: () => done.push('closed') }, ['closed']],
  ['needs no word from the opener', {}, []],
])('restores the screen, %s, and sends what was practised', async (_what, opening, told) => {
  phone('ios')
  await open(opening)
  done.length = 0
  closers.forEach((run) => run())
  expect(done).toEqual(['portrait-primary', 'not full', ...told, 'sent'])
})

it('remembers a piece whose microphone was refused, but none that is not there', async () => {
  expect(await open({ remember: true, makeReady: async () => false })).toBe(false)
  expect(storage.get('lastTrainMusic')).toBeNull()
  granted = false
  expect(await open({ remember: true })).toBe(false)
  expect(storage.get('lastTrainMusic')).toMatchObject({ musicScoreId: 'Flute-sy-1-1-1' })
  expect(done).toEqual([])
})

it('takes a double tap as one', async () => {
  const first = openPiece(piece())
  expect(await openPiece(piece())).toBe(false)
  await vi.advanceTimersByTimeAsync(1000)
  expect(await first).toBe(true)
})

it.each([true, '下载失败请重试'])(
  'has no more to say after the back key, be the piece ready or not: %s',
  async (answer) => {
    let arrive = (_answer: boolean | string) => {}
    const hanging = openPiece(piece(), { makeReady: () => new Promise((resolve) => (arrive = resolve)) })
    pressBack()
    expect(await hanging).toBe(false)
    arrive(answer)
    await vi.advanceTimersByTimeAsync(1000)
    expect(done).toEqual([])
    expect(await open()).toBe(true)
  },
)

it('tells when a score could not be fetched', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const makeReady = () => isScoreReady('Flute-sy-1-1-1')
  expect(await open({ makeReady })).toBe(false)
  expect(done).toEqual(['乐谱文件没有下载成功，请重新选择乐器等级下载。'])
  await files.write('_doc/musicImg/Flute-sy-1-1-1.png', 'picture')
  await files.write('_documents/cloudMusicXML/Flute-sy-1-1-1.d', 'score')
  expect(await makeReady()).toBe(true)
})

it('tells library scores from pieces of the catalogue by their path', () => {
  const score = { musicScoreId: 'm7', musicScoreName: '茉莉花', musicInstrumentEn: 'Flute' }
  const path = '/_documents/cloudMusicXML/m7.d'
  expect(libraryPiece(score)).toMatchObject({ musicInstrument: 'Flute', musicScorePath: path, musicScoreLocal: false })
  expect(localPiece({ ...score, musicScoreId: 'Horn-7' })).toMatchObject({
    musicInstrument: 'Horn',
    musicScorePath: '',
    musicScoreLocal: true,
    config: { marginTop: 0, zoom: 0.7, between: 7 },
  })
  expect(syllabusPiece('Flute-sy-1-1-1', { real_person_audio: 'a.mp3' })).toMatchObject({
    musicInstrument: 'Flute',
    musicScorePath: '',
    musicScoreLocal: true,
    real_person_image_list: [],
    real_person_audio: 'a.mp3',
    real_person_video: '',
  })
})
