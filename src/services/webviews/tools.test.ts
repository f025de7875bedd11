import { beforeEach, expect, it, vi } from 'vitest'
import { storage, type Webview, type Webviews } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { toDetect, toMetronome, toTuner } from './tools'

const show = vi.fn()
const create = vi.fn<Webviews['create']>((_app, id) => ({ id, show }) as unknown as Webview)
beforeEach(() => fakePhone({ webviews: { create } }))

const position = { typeIndex: -1, typeName: '', instrumentName: 'Violin', instrumentNameCn: '小提琴', levelIndex: -1 }

it('opens the tuner for the chosen instrument, or for none', async () => {
  await toTuner()
  expect(storage.get('HYBRID_TUNNER_PARAMS')).toEqual({ metroType: 'tuner-mode' })
  storage.set('trainIndex', position)
  await toTuner()
  expect(storage.get('HYBRID_TUNNER_PARAMS')).toEqual({ metroType: 'tuner-mode', instrument: 'Violin' })
  expect(create).toHaveBeenLastCalledWith('tuner', 'TUNER_WEBVIEW', expect.anything())
  expect(show).toHaveBeenCalledTimes(2)
})

it('opens the metronome with its mode, and the environment check without a word', () => {
  toMetronome()
  toDetect()
  expect(storage.get('HYBRID_TUNNER_PARAMS')).toEqual({ metroType: 'metro' })
  expect(create.mock.calls.slice(-2).map(([app, id]) => [app, id])).toEqual([
    ['metronome', 'METRO_WEBVIEW'],
    ['noiseDetect', 'NOISE_DETECT_WEBVIEW'],
  ])
})
