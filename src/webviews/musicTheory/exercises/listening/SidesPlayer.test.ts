// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import { parseNoteName } from '../../shared/music'
import { audioPlayer } from '../../sound/theoryAudioPlayer'
import SidesPlayer from './SidesPlayer.vue'

const notes = (names: string) => names.split(' ').map((name) => ({ ...parseNoteName(name), duration: 1.333333 }))
const sides = { A: notes('C4 E4'), B: notes('D4 F4') }

let heard = ''
beforeEach(() => {
  vi.useFakeTimers()
  heard = ''
  vi.spyOn(audioPlayer, 'prepare').mockResolvedValue()
  // the sounds take a second to load
  vi.spyOn(audioPlayer, 'ready').mockImplementation(() => new Promise((then) => setTimeout(then, 1000)))
  vi.spyOn(audioPlayer, 'getCurrentTime').mockReturnValue(0)
  vi.spyOn(audioPlayer, 'play').mockImplementation((_at, { tone }) => void (heard += tone))
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

it('says that there are no sounds, and plays none', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(audioPlayer, 'ready').mockRejectedValue(new Error('no line'))
  const toast = vi.fn()
  fakePhone({ dialogs: { toast } })
  const player = mount(SidesPlayer, { props: { sides } })
  await player.findAll('button')[2]!.trigger('click')
  await vi.advanceTimersByTimeAsync(20_000)
  expect([heard, toast.mock.calls]).toEqual(['', [['声音没有加载出来，请检查网络后再试']]])
})

type Player = ReturnType<typeof mount>
it.each<[string, string, (player: Player) => unknown]>([
  ['both sides, one after the other', 'CEDF', () => {}],
  ['nothing more when the page is left', '', (player) => player.unmount()],
  ['only the side that was tapped meanwhile', 'DF', (player) => player.findAll('button')[1]!.trigger('click')],
])('plays %s', async (_, expected, meanwhile) => {
  const player = mount(SidesPlayer, { props: { sides } })
  await player.findAll('button')[2]!.trigger('click')
  await vi.advanceTimersByTimeAsync(500)
  await meanwhile(player)
  await vi.advanceTimersByTimeAsync(7900)
  expect(heard).toBe(expected.slice(0, 2))
  await vi.advanceTimersByTimeAsync(20_000)
  expect(heard).toBe(expected)
})
