// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import type { BottomControl, ChooseRangeInfo } from './events'
import PlayHeaderControls from './PlayHeaderControls.vue'

/**
 * The starting point of the tests: singing, nothing running, accompaniment on, sung names off.
 * Expected values further down follow from it, such as the 96 among the labels or `false` from a
 * tap on 伴奏, so a change here breaks them.
 */
const control: BottomControl = {
  mode: 'SINGMODE',
  state: 'INIT',
  modeState: 'STOP',
  countDown: false,
  metro: { bpm: 96, back: true },
  accompany: true,
  handMode: 'left',
  showHand: false,
  songWord: false,
  customMelodyAndAccompany: null,
}
const openPage = vi.fn()
// `openPage` is one mock for all tests, and the demo test compares its full list of calls; calls
// left over from an earlier test would end up in that list.
beforeEach(() => {
  openPage.mockClear()
  fakePhone({ pages: { open: openPage } })
})

/**
 * Mounts the menu with `changes` laid over `control` and `rest` over the other props. `rest` is
 * spread last, so a key such as `musicInstrument` in it replaces the default.
 */
function show(changes: Partial<BottomControl> = {}, rest = {}) {
  const menu = mount(PlayHeaderControls, {
    props: {
      bottomProps: { ...control, ...changes },
      chooseRangeInfo: { bottonStuds: 'select-0' },
      musicInstrument: 'Trumpet',
      pageParam: {},
      snr: { noiseTh: 24, avgSignalVol: 67 },
      metroType: '4/4',
      hasChart: true,
      ...rest,
    },
  })
  // those of the menu are found after the one beside it
  const buttons = menu
    .findAll('button')
    .sort((a, b) => (a.element.compareDocumentPosition(b.element) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1))
  return {
    menu,
    names: buttons.map((button) => button.text()).join(' '),
    current: buttons.filter((button) => button.attributes('aria-pressed') === 'true').map((button) => button.text()),
    // Answers the payload of the latest `control` event, or `undefined` when none was emitted.
    // `name` has to be the whole label of a button found at mounting; otherwise the click throws.
    tap: async (name: string) => {
      await buttons.find((button) => button.text() === name)!.trigger('click')
      return menu.emitted('control')?.at(-1)?.[0]
    },
  }
}

const all = '选段 视唱 练习 识谱 评测'
// Columns: the title, changes to `control`, the instrument, the labels expected in document order.
// The piano row lacks 识谱 and the drum row 评测 too, which matches `WITHOUT` in modes.ts.
it.each<[string, Partial<BottomControl>, string, string]>([
  ['a trumpet sings', {}, 'Trumpet', `${all} 唱名 伴奏 节拍 96 返回`],
  ['a trumpet plays', { mode: 'PRACTICE' }, 'Trumpet', `${all} 伴奏 节拍 96 返回`],
  ['a trumpet is tested', { mode: 'EVALUATION' }, 'Trumpet', `${all} 节拍 96 返回`],
  ['a trumpet follows', { mode: 'FOLLOW' }, 'Trumpet', `${all} 指法 返回`],
  ['a recording', { mode: 'RECORD_AUDIO' }, 'Trumpet', `${all} 返回`],
  ['a drum sings', {}, 'Percussion', '选段 视唱 练习 伴奏 节拍 96 返回'],
  ['a piano is tested', { mode: 'EVALUATION' }, 'Piano', '选段 视唱 练习 评测 左手 节拍 96 返回'],
  ['two voices', { customMelodyAndAccompany: 'none' }, 'Flute', `${all} 唱名 无伴音 节拍 96 返回`],
  ['two voices, tested', { mode: 'EVALUATION', customMelodyAndAccompany: 'all' }, 'Flute', `${all} 节拍 96 返回`],
])('%s: offers what suits mode and instrument', (_case, changes, musicInstrument, names) => {
  expect(show(changes, { musicInstrument }).names).toBe(names)
})

it('offers no fingerings to instruments without a chart', () => {
  expect(show({ mode: 'FOLLOW' }, { musicInstrument: 'Viola', hasChart: false }).names).toBe(`${all} 返回`)
})

// Rows without a fourth value get `select-2`, so what is missing there comes from the run and not
// from an unfinished choice of range.
it.each<[string, Partial<BottomControl>, string, ChooseRangeInfo['bottonStuds']?]>([
  ['while a range is picked', { mode: 'SELECT_RANGE' }, '返回', 'select-1'],
  ['during the count-in', { countDown: true }, ''],
  ['while it plays', { modeState: 'PLAYING', state: 'PLAYING' }, ''],
  ['before a run is marked as begun', { state: 'PLAYING' }, ''],
  ['after a pause', { modeState: 'PAUSE', state: 'PAUSED' }, '返回'],
])('is away %s, but for the way out when nothing plays', (_case, changes, names, bottonStuds = 'select-2') => {
  expect(show(changes, { chooseRangeInfo: { bottonStuds } }).names).toBe(names)
})

describe('a tap', () => {
  // The first row taps 选段 while that mode is already on and still expects an event. Switches send
  // the value they would turn to: 伴奏 is on, so `false`. 左手 and 旋律 send the present choice, since
  // the page answers with a dialog.
  it.each<[string, Partial<BottomControl>, string, unknown]>([
    ['选段', { mode: 'SELECT_RANGE' }, 'set-music-mode', 'SELECT_RANGE'],
    ['评测', {}, 'set-music-mode', 'EVALUATION'],
    ['左手', {}, 'handMode', 'left'],
    ['唱名', {}, 'songWord', true],
    ['伴奏', {}, 'accompany', false],
    ['旋律', { customMelodyAndAccompany: 'melody' }, 'customMelodyAndAccompany', 'melody'],
    ['节拍', {}, 'set-metro', { back: false, bpm: 96 }],
    ['96', {}, 'rhythm', true],
    ['返回', {}, 'back', 'back'],
  ])('on %s tells the page', async (name, changes, event, value) => {
    expect(await show(changes, { musicInstrument: 'Piano' }).tap(name)).toEqual({ event, value })
  })

  it('on the current mode does nothing', async () => {
    const { current, tap } = show({ metro: { bpm: 60, back: false } })
    expect(current).toEqual(['视唱', '伴奏'])
    expect(await tap('视唱')).toBeUndefined()
  })

  it('on a demo opens its page with the address as it is', async () => {
    const media = {
      real_person_image_list: ['/a b.png?x=1&y'],
      real_person_audio: '',
      real_person_video: '/v.mp4?a=1&b=2',
    }
    const { names, tap } = show({ mode: 'RECORD_AUDIO' }, { pageParam: media })
    expect(names).toBe(`${all} 图片 视频 返回`)
    await tap('图片')
    await tap('视频')
    // The list of pictures travels as JSON text, the film as a plain string; `?` and `&` stay
    // unescaped in both.
    expect(openPage.mock.calls).toEqual([
      ['/pages/music/previewImages/previewImages', { urls: '["/a b.png?x=1&y"]' }],
      ['/pages/music/videoPlay/videoPlay', { url: '/v.mp4?a=1&b=2' }],
    ])
  })
})

// The lower number picks the picture: 8, 2 and 4 have their own, 16 gets the plain one.
it.each([
  ['12/8', 'bpm8'],
  ['3/2', 'bpm2'],
  ['3/4', 'bpm4'],
  ['6/16', 'bpm'],
  ['', 'bpm'],
])('the beat of %s is drawn as %s', (metroType, picture) => {
  expect(show({}, { metroType }).menu.find('.tempo img').attributes('src')).toBe(`/static/metronome/${picture}.png`)
})

it('shows the levels of room and instrument while following', () => {
  // Comparing the whole text also proves that no button label is there; the numbers are the `snr`
  // default of `show`.
  expect(show({ mode: 'FOLLOW', state: 'PLAYING', modeState: 'PLAYING' }).menu.text()).toBe('背景音 24 dB乐音 67 dB')
  expect(show({ mode: 'FOLLOW', state: 'PAUSE', modeState: 'PAUSE' }).menu.text()).toBe('返回')
})
