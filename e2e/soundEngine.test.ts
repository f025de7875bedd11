import { expect, type Page, test } from '@playwright/test'
import type { SoundEngine } from '../src/phone/plugins/contract'
import { logged, start } from './view'

declare global {
  var engine: SoundEngine
}

const RATE = 48_000
const NOTE_SECONDS = 0.5
/** Half a second each, from the tuba's to the piccolo's. */
const NOTES = [34, 46, 60, 67, 76, 96, 105]
const SILENCE = -Infinity

interface Frame {
  timeStr: string
  pitch: { pitchyinfast: { frequency: string; freqConfidence: string } }
  volume: string
}

/** Notes with a few overtones, one after the other, as a sound file. */
function take(notes: number[]): Buffer {
  const samples = new Int16Array(notes.length * NOTE_SECONDS * RATE)
  for (let i = 0; i < samples.length; i++) {
    const frequency = 440 * 2 ** ((notes[Math.floor(i / NOTE_SECONDS / RATE)]! - 69) / 12)
    for (const overtone of [1, 2, 3])
      samples[i]! += (6000 / overtone) * Math.sin((2 * Math.PI * frequency * overtone * i) / RATE)
  }
  const header = Buffer.alloc(44)
  header.write('RIFF')
  header.writeUInt32LE(36 + samples.byteLength, 4)
  header.write('WAVEfmt ', 8)
  for (const [value, at] of [
    [16, 16],
    [RATE, 24],
    [2 * RATE, 28],
    [samples.byteLength, 40],
  ] as const)
    header.writeUInt32LE(value, at)
  for (const [value, at] of [
    [1, 20],
    [1, 22],
    [2, 32],
    [16, 34],
  ] as const)
    header.writeUInt16LE(value, at)
  header.write('data', 36)
  return Buffer.concat([header, Buffer.from(samples.buffer)])
}

/** Opens the app with a take as its microphone, and an engine that logs what it tells. */
async function listen(page: Page, notes = NOTES, query = '') {
  await page.route(/\/take\.wav$/, (route) => route.fulfill({ contentType: 'audio/wav', body: take(notes) }))
  await start(page, '', `?microphone=/take.wav&${query}`)
  await page.evaluate(async () => {
    window.engine = await phone.plugins.create('tolvSoundEngine')
    await engine.setEventObserver({
      SoundEngineRealTimeDateCallback: (text) => log.push(JSON.parse(text)),
      SoundEngineAudioFileCallback: (text) => log.push(`audio ${JSON.parse(text).value}`),
      SoundEngineDataFileAnalysisCallback: (text) => log.push(`frames ${JSON.parse(text).value}`),
    })
  })
}

const noteOf = (frequency: string | number) => 69 + 12 * Math.log2(Number(frequency) / 440)

/** The notes that most frames of each half second agree on, within 5 cents. */
function notesIn(frames: Frame[], from = Number(frames[0]!.timeStr), second = 1) {
  return NOTES.map((note, i) => {
    const middle = frames.filter(({ timeStr }) => {
      const time = (Number(timeStr) - from) / second - i * NOTE_SECONDS
      return time > 0.15 && time < NOTE_SECONDS
    })
    const right = middle.filter(({ pitch }) => Math.abs(noteOf(pitch.pitchyinfast.frequency) - note) < 0.05)
    return right.length > 0.8 * middle.length ? note : 0
  })
}

test('notes come back live and in the frame file of the recording, beside the sound', async ({ page }) => {
  await listen(page)
  const file = await page.evaluate(
    async (ms) => {
      void engine.StartPictchDetector('{}')
      void engine.StartVolumeDetector()
      void engine.StartMicroPhone('{}')
      await engine.StartSoundEngineRecordToMp3('/_documents/u1_1.mp3')
      await new Promise((resolve) => setTimeout(resolve, ms))
      await engine.EndSoundEngineRecordToMp3()
      await engine.CloseMicroPhone()
      const paths = { audioFilename: '/_documents/u1_1.mp3', resultFilename: '/_documents/u1_1.f' }
      await engine.DetectorMp3File(JSON.stringify(paths))
      const sound = await new OfflineAudioContext(1, 1, 48_000).decodeAudioData(
        await phone.files.readBytes('_documents/u1_1.mp3'),
      )
      return { seconds: sound.duration, text: await phone.files.readText('_documents/u1_1.f') }
    },
    1000 * NOTES.length * NOTE_SECONDS,
  )

  const told = await logged(page)
  expect(told.filter((one) => typeof one === 'string')).toEqual([
    'audio /_documents/u1_1.mp3',
    'frames /_documents/u1_1.f',
  ])
  const live = (told as { value: Frame }[]).flatMap((one) => one.value ?? [])
  expect(notesIn(live, undefined, 1000)).toEqual(NOTES)

  const { log } = JSON.parse(file.text) as { log: Frame[] }
  expect(log.length / file.seconds).toBeCloseTo(46.875, 0)
  expect(Number(log.at(-1)!.timeStr)).toBeCloseTo(file.seconds, 2)
  expect(notesIn(log, 0)).toEqual(NOTES)
})

test('no take begins that nobody could write down', async ({ page }) => {
  await listen(page)
  await page.route('**/mp3.worker*', (route) => route.abort())
  const answer = await page.evaluate(async () => {
    await engine.StartMicroPhone('{}')
    return engine.StartSoundEngineRecordToMp3('/_documents/take.mp3').catch(({ code }) => code)
  })
  expect(answer).toBe('late')
})

test('pauses are left out, and what found no room is saved by another try', async ({ page }) => {
  await listen(page)
  const answers = await page.evaluate(async () => {
    const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
    const code = (call: Promise<void>) => call.then(String, (error) => error.code)
    const answers = [
      await code(engine.EndSoundEngineRecordToWAV()),
      await code(engine.StartSoundEngineRecordToWAV('x')),
    ]
    await engine.StartMicroPhone('{}')
    await engine.StartSoundEngineRecordToWAV('/_documents/take.wav')
    answers.push(await code(engine.StartSoundEngineRecordToWAV('/_documents/other.wav')))
    await wait(500)
    await engine.PauseSoundEngineRecordToMp3()
    await wait(1000)
    await engine.ResumeSoundEngineRecordToMp3()
    await wait(500)
    await phone.files.folder('_documents/take.wav') // in the way
    answers.push(await code(engine.EndSoundEngineRecordToWAV()))
    await phone.files.remove('_documents/take.wav')
    answers.push(await code(engine.EndSoundEngineRecordToWAV()))
    return answers
  })
  expect(answers).toEqual(['missing', 'missing', 'busy', 'failed', 'undefined'])
  const seconds = await page.evaluate(async () => {
    const bytes = await phone.files.readBytes('_documents/take.wav')
    return (await new OfflineAudioContext(1, 1, 48_000).decodeAudioData(bytes)).duration
  })
  expect(seconds).toBeGreaterThan(0.8)
  expect(seconds).toBeLessThan(1.5)
})

test('a refused or silent microphone is told as such, and a new recording can follow', async ({ page }) => {
  await listen(page, [SILENCE])
  const codes = await page.evaluate(async () => {
    const code = (call: Promise<void>) => call.then(String, (error) => error.code)
    const codes = []
    await engine.StartMicroPhone('{}')
    for (const _again of [1, 2]) {
      await engine.StartSoundEngineRecordToMp3('/_documents/silent.mp3')
      await new Promise((resolve) => setTimeout(resolve, 100))
      codes.push(await code(engine.EndSoundEngineRecordToMp3()))
    }
    await engine.CloseMicroPhone()
    window.bench!.set({ microphone: undefined })
    navigator.mediaDevices.getUserMedia = async () => Promise.reject(new DOMException('no', 'NotAllowedError'))
    return [...codes, await code(engine.StartMicroPhone('{}'))]
  })
  expect(codes).toEqual(['missing', 'missing', 'refused'])
})

test('an iPhone sends compact frames, and other recordings are heard as if live', async ({ page }) => {
  await listen(page, [69], 'device=iphone')
  const log = await page.evaluate(async () => {
    await engine.StartPictchDetector('{}')
    await engine.StartMicroPhone('{}')
    await new Promise((resolve) => setTimeout(resolve, 300))
    await engine.CloseMicroPhone()
    await phone.files.write('_documents/a.wav', await (await fetch('/take.wav')).blob())
    await engine.DetectorWavFile('{"audioFilename":"/_documents/a.wav","resultFilename":"/_documents/a.f"}')
    return JSON.parse(await phone.files.readText('_documents/a.f')).log
  })
  const frame = (await logged(page)).filter((one) => typeof one === 'object').at(-1) as Record<string, number>
  expect(Object.keys(frame)).toEqual(['t', 'fc', 'f', 'v'])
  expect(frame.f).toBeCloseTo(440, 0)
  expect(frame.v).toBe(0) // nobody asked for it
  expect(log).toHaveLength(Math.floor((NOTE_SECONDS * RATE) / 1024))
  expect(log.at(-1)).toMatchObject({ isDetectData: true, onset: {}, timeStr: '0.4907' })
  expect(Number(log.at(-1).pitch.pitchyinfast.frequency)).toBeCloseTo(440, 0)
  expect(Number(log.at(-1).volume)).toBeGreaterThan(75)
})

test('what was recorded before the microphone was unplugged is kept', async ({ page }) => {
  await listen(page)
  const loudest = await page.evaluate(async () => {
    const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
    window.bench!.set({ microphone: undefined })
    const devices = navigator.mediaDevices
    const open = devices.getUserMedia.bind(devices)
    let plug: MediaStreamTrack | undefined
    devices.getUserMedia = async (wanted) => {
      const stream = await open(wanted)
      plug = stream.getTracks()[0]
      return stream
    }
    await engine.StartMicroPhone('{}')
    await engine.StartSoundEngineRecordToMp3('/_documents/part.mp3')
    await wait(1500)
    plug!.stop()
    await wait(300)
    await engine.EndSoundEngineRecordToMp3()
    const bytes = await phone.files.readBytes('_documents/part.mp3')
    const sound = await new OfflineAudioContext(1, 1, 48_000).decodeAudioData(bytes)
    return Math.max(...sound.getChannelData(0).slice(0, 48_000 * 1.5))
  })
  expect(loudest).toBeGreaterThan(0.05)
})
