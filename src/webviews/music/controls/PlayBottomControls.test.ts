// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { describe, expect, it } from 'vitest'
import type { CurrentNote } from '@/engine/judging/reports'
import type { BottomControl, ChooseRangeInfo } from './events'
import PlayBottomControls from './PlayBottomControls.vue'

const control: BottomControl = {
  mode: 'SINGMODE',
  state: 'INIT',
  modeState: 'STOP',
  countDown: false,
  metro: { bpm: 96, back: true },
  accompany: true,
  handMode: 'all',
  showHand: false,
  songWord: false,
  customMelodyAndAccompany: null,
}
const wrong: CurrentNote = {
  standardOctaveName: '♯F',
  detectedOctaveName: 'F',
  standardMidi: 66,
  detectedMidi: 77,
  mistakeMemo: ' (请降低八度)',
  mistake: true,
  showFlag: false,
}
const quiet: CurrentNote = { ...wrong, standardOctaveName: 0, mistake: false }

function show(
  changes: Partial<BottomControl> = {},
  bottonStuds: ChooseRangeInfo['bottonStuds'] = 'select-0',
  note = quiet,
) {
  const menu = mount(PlayBottomControls, {
    props: {
      bottomProps: { ...control, ...changes },
      chooseRangeInfo: { bottonStuds },
      currentScoreNoteInfo: note,
      'onUpdate:currentScoreNoteInfo': (note: CurrentNote) => menu.setProps({ currentScoreNoteInfo: note }),
    },
  })
  const buttons = () => menu.findAll('button').map((button) => button.attributes('aria-label') ?? button.text())
  return {
    menu,
    hint: () => menu.find('.menu').exists() && menu.find('.text').text().replace(/\s+/g, ' '),
    buttons: () => buttons().join(' '),
    tap: async (name: string) => {
      await menu.findAll('button')[buttons().indexOf(name)]!.trigger('click')
      return menu.emitted('control')?.at(-1)?.[0]
    },
    change: (changes: Partial<BottomControl>) => menu.setProps({ bottomProps: { ...control, ...changes } }),
  }
}

const playing = { state: 'PLAYING', modeState: 'PLAYING' } as const
const paused = { state: 'PAUSED', modeState: 'PAUSE' } as const
it.each<[string, Partial<BottomControl>, ChooseRangeInfo['bottonStuds'], string | false, string]>([
  ['no bar picked', { mode: 'SELECT_RANGE' }, 'select-0', '选择需要练习的乐曲片段。1.请选择练习起始小节。', '详细说明'],
  ['one bar picked', { mode: 'SELECT_RANGE' }, 'select-1', '2.请选择分段练习结束小节', '取消'],
  ['both picked', { mode: 'SELECT_RANGE' }, 'select-2', '3.请确定选择的区间', '取消 确定'],
  ['singing', {}, 'select-2', '跟着伴音唱乐谱。请听好节拍提示。', '详细说明 录音 录屏 开始'],
  ['counting in', { countDown: true }, 'select-2', false, '录音 录屏 开始'],
  ['playing', { mode: 'PRACTICE', ...playing }, 'select-2', false, '停止'],
  [
    'paused',
    { mode: 'PRACTICE', ...paused },
    'select-2',
    '现在进入乐器练习过程。请听好节拍提示。',
    '详细说明 重新开始 录音 录屏 开始',
  ],
  [
    'tested',
    { mode: 'EVALUATION', ...paused },
    'select-2',
    '练习辛苦啦。我们来测评一下今天的练习成果吧。',
    '录音 录屏 开始',
  ],
  [
    'tested with one hand',
    { mode: 'EVALUATION', handMode: 'left' },
    'select-2',
    '这次只评左手，右手可以一起弹。',
    '详细说明 录音 录屏 开始',
  ],
  ['recorded', { mode: 'RECORD_AUDIO', ...paused }, 'select-2', '', '录音 录屏 开始'],
  ['following', { mode: 'FOLLOW', ...playing }, 'select-2', '请演奏当前音符，使光标移动', '停止'],
])('%s: says what to do and offers it', (_case, changes, step, hint, buttons) => {
  const menu = show(changes, step)
  expect([menu.hint(), menu.buttons()]).toEqual([hint, buttons])
})

it.each<[string, Partial<BottomControl>, unknown]>([
  ['开始', {}, { event: 'play', value: '' }],
  ['开始', { handMode: 'left' }, { event: 'playLeft', value: '' }],
  ['开始', { handMode: 'right' }, { event: 'playRight', value: '' }],
  ['停止', playing, { event: 'pause', value: '' }],
  ['重新开始', paused, { event: 'reset' }],
  ['录音', {}, { event: 'start-record-audio', value: '' }],
  ['录屏', {}, { event: 'start-record-screen', value: '' }],
  ['确定', { mode: 'SELECT_RANGE' }, { event: 'chooseRangeInfo', value: 'ok' }],
  ['取消', { mode: 'SELECT_RANGE' }, { event: 'chooseRangeInfo', value: 'cancel' }],
])('a tap on %s (%o) tells the page', async (name, changes, event) => {
  expect(await show(changes, 'select-2').tap(name)).toEqual(event)
})

it('shows that the start button records again while that mode lasts', async () => {
  const menu = show({ mode: 'RECORD_AUDIO' })
  const on = () => menu.menu.findAll('[aria-pressed=true]').map((button) => button.text())
  expect(on()).toEqual(['录音'])
  await menu.change({ mode: 'PRACTICE' })
  expect(on()).toEqual([])
})

it('keeps the explanation open in the next mode', async () => {
  const menu = show()
  expect(await menu.tap('详细说明')).toEqual({ event: 'toggle-hint' })
  expect(menu.hint()).toContain('节拍器速度是可以调节的哦。')
  await menu.change({ mode: 'PRACTICE' })
  expect(menu.hint()).toContain('伴音模式')
})

describe('following', () => {
  const following = { mode: 'FOLLOW', ...playing } as const

  it('names the awaited and the played note, and plays the right one', async () => {
    const menu = show(following, 'select-2', wrong)
    expect(menu.hint()).toBe('示范正确音高 ♯F演奏音高 F (请降低八度)')
    expect(await menu.tap('示范')).toEqual({ event: 'playModelTone' })
    await menu.menu.setProps({ currentScoreNoteInfo: { ...wrong, standardOctaveName: 0 } })
    expect(menu.hint()).toBe('')
  })

  it('forgets the mistake at a pause, and a report that comes after it', async () => {
    const menu = show(following, 'select-2', wrong)
    await menu.change({ mode: 'FOLLOW', state: 'PAUSE', modeState: 'PAUSE' })
    expect(menu.menu.props('currentScoreNoteInfo')).toEqual(quiet)
    await menu.menu.setProps({ currentScoreNoteInfo: wrong })
    expect(menu.menu.props('currentScoreNoteInfo')).toEqual(quiet)
    await menu.change(following)
    expect(menu.hint()).toBe('请演奏当前音符，使光标移动')
  })
})
