import { beforeEach, expect, it, vi } from 'vitest'
import { type Plugins, type SoundEngine, storage } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { Detector } from './detector'

const calls: string[] = []
let send: (frame: unknown) => void
let fail: Record<string, string> = {}
let detector: Detector

beforeEach(() => {
  calls.length = 0
  fail = {}
  /** Notes what is asked of it. */
  const engine = new Proxy({} as SoundEngine, {
    get: (_target, name: string) =>
      name === 'then'
        ? undefined
        : async (...args: unknown[]) => {
            if (name === 'setEventObserver') {
              const { SoundEngineRealTimeDateCallback: tell } = args[0] as Record<string, (text: string) => void>
              send = (frame) => tell!(typeof frame === 'string' ? frame : JSON.stringify(frame))
              return
            }
            calls.push(name + (name.startsWith('Start') && !name.includes('Record') ? '' : args.join()))
            if (fail[name]) throw { code: fail[name] }
          },
  })
  fakePhone({ plugins: { create: (async () => engine) as unknown as Plugins['create'] } })
  vi.useFakeTimers({ now: 1000, toFake: ['Date'] })
  storage.set('AUDIO_PREFIX', 'u1')
  detector = new Detector()
})

it('records a take, closes the microphone and measures', async () => {
  expect(await detector.close()).toBeUndefined()
  await detector.init()
  await detector.start()
  expect(detector.state).toBe('DETECTING')
  expect(await detector.stop()).toBe('/_documents/u1_1000.mp3')
  expect(await detector.analysisMp3('u1_1000')).toBe('/_documents/u1_1000.f')
  await detector.close()
  expect(calls).toEqual([
    'StartMicroPhone',
    'StartPictchDetector',
    'StartVolumeDetector',
    'StartSoundEngineRecordToMp3/_documents/u1_1000.mp3',
    'EndSoundEngineRecordToMp3',
    'CloseMicroPhone',
    'DetectorMp3File{"audioFilename":"/_documents/u1_1000.mp3","resultFilename":"/_documents/u1_1000.f"}',
    'CloseMicroPhone',
    'StopPictchDetector',
    'StopVolumeDetector',
  ])
})

it('closes a microphone that is still being opened', async () => {
  void detector.init()
  await detector.close()
  expect(calls.lastIndexOf('CloseMicroPhone')).toBeGreaterThan(calls.indexOf('StartMicroPhone'))
})

it('passes failures on, and closes the microphone all the same', async () => {
  await expect(detector.stop()).rejects.toThrow()
  fail = { StartMicroPhone: 'refused', EndSoundEngineRecordToMp3: 'failed' }
  await expect(detector.init()).rejects.toEqual({ code: 'refused' })
  await detector.start()
  await expect(detector.stop()).rejects.toEqual({ code: 'failed' })
  expect(calls.at(-1)).toBe('CloseMicroPhone')
  fail = {}
  expect(await detector.stop()).toBe('/_documents/u1_1000.mp3')
})

it('gives frames to the tracker while it follows, then to the hook, in one form', async () => {
  await detector.init()
  const order: string[] = []
  const track = vi
    .spyOn(detector.mySoundProcGlobal, 'soundProc_do')
    .mockImplementation(() => void order.push('tracker'))
  detector.detectorEventPipe = ({ value }) => order.push(`hook ${value.time}`)
  const full = (timeStr: string) => ({
    isDetectData: true,
    timeStr,
    onset: {},
    volume: '62',
    pitch: { pitchyinfast: { frequency: '440', freqConfidence: '0.9' } },
  })
  send({ value: full('1') })
  detector.setAbleFollowPitch(true)
  send({ t: 1234.5, fc: 0.9, f: 440, v: 62 })
  for (const other of ['no JSON', {}, { value: {} }]) send(other)
  detector.stopFollowDetecter()
  send({ value: full('2') })
  expect(order).toEqual(['hook 1', 'tracker', 'hook 1234.5', 'hook 2'])
  expect(track).toHaveBeenCalledExactlyOnceWith({ time: 1234.5, frequency: 440, confidence: 0.9, volume: 62 })
})
