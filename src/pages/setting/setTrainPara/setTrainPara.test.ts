// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { storage } from '@/phone'
import { fakePhone } from '@/phone/fake'
import setTrainPara from './setTrainPara.vue'

const defaults = {
  frequency: '440HZ',
  rank: '10',
  cursorMoveType: 'jump',
  isCloseRepeat: false,
  isScreenProjectionMode: false,
}
const actionSheet = vi.fn<(rows: string[]) => Promise<number | null>>()
const toast = vi.fn()
const stored = () => storage.get('MUSIC_SCORE_TEST_PARAMS')
const open = () => {
  const page = mount(setTrainPara)
  const rows = page.findAll('button')
  return {
    values: () => rows.map((row) => row.find('.value').text()),
    pick: async (row: number, choice: string | null) => {
      actionSheet.mockImplementationOnce(async (texts) => (choice === null ? null : texts.indexOf(choice)))
      await rows[row]!.trigger('click')
      await flushPromises()
    },
  }
}

beforeEach(() => {
  vi.clearAllMocks()
  fakePhone({ dialogs: { actionSheet, toast } })
})

it.each([
  ['nothing', undefined, ['可爱级', '440HZ', '光标跳动', '重复', '关'], defaults],
  ['something unreadable', '{"rank', ['可爱级', '440HZ', '光标跳动', '重复', '关'], defaults],
  ['a level by its name', { rank: '天才级', frequency: '442HZ' }, ['天才级', '442HZ', '光标跳动', '重复', '关'], null],
  ['what is gone', { rank: '50', cursorMoveType: 'fly' }, ['可爱级', '440HZ', '光标跳动', '重复', '关'], null],
  ['switches', { rank: '20', isCloseRepeat: true }, ['专业级', '440HZ', '光标跳动', '不重复', '关'], null],
])('shows %s, and writes only what was missing', (_case, before, values, after) => {
  if (before) storage.set('MUSIC_SCORE_TEST_PARAMS', before as object)
  expect(open().values()).toEqual(values)
  expect(stored()).toEqual(after ?? before)
})

it('stores the whole record with every choice, and nothing when none is made', async () => {
  storage.set('MUSIC_SCORE_TEST_PARAMS', { rank: '天才级' })
  const { pick, values } = open()
  await pick(0, null)
  expect(stored()).toEqual({ rank: '天才级' })
  await pick(2, '平滑移动')
  await pick(3, '不重复')
  expect(values()).toEqual(['天才级', '440HZ', '平滑移动', '不重复', '关'])
  expect(stored()).toEqual({ ...defaults, rank: '30', cursorMoveType: 'smooth', isCloseRepeat: true })
})

it('warns whenever projection is switched on, and only then', async () => {
  const { pick } = open()
  for (const choice of ['开', '开', '关']) await pick(4, choice)
  expect(toast.mock.calls).toEqual(Array(2).fill(['使用投屏模式若出现视图错误的情况,请重启软件', { ms: 5000 }]))
  expect(stored()).toEqual(defaults)
})
