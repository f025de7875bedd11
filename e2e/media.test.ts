import { expect, type Page, test } from '@playwright/test'
import sharp from 'sharp'
import { goBack } from './app'

const RATE = 48_000

/** A sound file of one channel: a tone that begins at its loudest, so that a late start shows. */
function tone(frequency: number, seconds: number) {
  const samples = Int16Array.from(
    { length: RATE * seconds },
    (_, i) => 16_000 * Math.cos((2 * Math.PI * frequency * i) / RATE),
  )
  const header = Buffer.alloc(44)
  header.write('RIFF', 0)
  header.writeUInt32LE(36 + samples.byteLength, 4)
  header.write('WAVEfmt ', 8)
  header.writeUInt32LE(16, 16)
  header.writeUInt16LE(1, 20)
  header.writeUInt16LE(1, 22)
  header.writeUInt32LE(RATE, 24)
  header.writeUInt32LE(RATE * 2, 28)
  header.writeUInt16LE(2, 32)
  header.writeUInt16LE(16, 34)
  header.write('data', 36)
  header.writeUInt32LE(samples.byteLength, 40)
  return Buffer.concat([header, Buffer.from(samples.buffer)])
}

async function open(page: Page) {
  await page.route('**/tone-*.wav', (route) => {
    const [, frequency, seconds] = /tone-(\d+)-(.+)\.wav/.exec(route.request().url())!
    return route.fulfill({ contentType: 'audio/wav', body: tone(Number(frequency), Number(seconds)) })
  })
  await page.goto('/')
  await page.waitForFunction(() => window.phoneHost)
}

/** What a recording sounds like to a player: length, level, and pitch by its crossings of zero. */
const heard = (page: Page, path: string) =>
  page.evaluate(async (path) => {
    const { phone } = window.phoneHost!.connect(window)
    const bytes = await phone.files.readBytes(path)
    const sound = await new OfflineAudioContext(1, 1, 48_000).decodeAudioData(bytes)
    const samples = sound.getChannelData(0)
    // without what the coder adds to a silence
    const loud = samples.filter((sample) => Math.abs(sample) > 0.05)
    const crossings = loud.filter((sample, i) => i > 0 && sample > 0 && loud[i - 1]! < 0).length
    return {
      samples: samples.length,
      frequency: crossings / sound.duration,
      first: samples.findIndex((sample) => Math.abs(sample) > 0.2),
      loudest: samples.reduce((most, sample) => Math.max(most, sample)),
    }
  }, path)

test('two seconds of the microphone become an mp3 of the same length and pitch', async ({ page }) => {
  await open(page)
  const clips = []
  for (const frequency of [440, 880]) {
    clips.push(
      await page.evaluate(async (frequency) => {
        window.bench!.set({ microphone: `/tone-${frequency}-5.wav` })
        const { media } = window.phoneHost!.connect(window).phone
        const recording = await media.record({ duration: 2000, folder: '_doc/' })
        const second = await media.record().catch((error) => error.code)
        return { second, ...(await recording.finished) }
      }, frequency),
    )
  }
  for (const [i, clip] of clips.entries()) {
    expect(clip.second).toBe('busy')
    expect(clip.path).toMatch(/^_doc\/[^/]+\.mp3$/)
    expect(clip.seconds).toBe(2)
    const sound = await heard(page, clip.path)
    expect(sound.samples).toBe(2 * RATE)
    expect(sound.frequency).toBeCloseTo(440 * (i + 1), -1)
    expect(sound.loudest).toBeGreaterThan(0.4)
    expect(sound.first).toBeLessThan(RATE * 0.02)
  }
})

test('the microphone itself is heard until the recording is stopped', async ({ page }) => {
  await open(page)
  const clip = await page.evaluate(async () => {
    const recording = await window.phoneHost!.connect(window).phone.media.record()
    setTimeout(() => recording.stop(), 2000)
    return recording.finished
  })
  const sound = await heard(page, clip.path)
  expect(sound.samples).toBe(Math.round(clip.seconds * RATE))
  expect(sound.loudest).toBeGreaterThan(0.05)
})

test('without permission nothing records, and the sound engine says so', async ({ page }) => {
  await open(page)
  const answers = await page.evaluate(async () => {
    const { media, plugins } = window.phoneHost!.connect(window).phone
    const engine = await plugins.create('tolvSoundEngine')
    const ask = async () => {
      const told = new Promise<string>((resolve) =>
        engine.setEventObserver({ SoundEngineAuthorityCallback: (answer) => resolve(answer) }),
      )
      await engine.GetMicphonePermission()
      return [await told, engine.tolvDataAuthority]
    }
    const record = () => media.record({ duration: 100 }).then(String, (error) => error.code)

    const answers = [await ask()]
    const microphones = navigator.mediaDevices
    microphones.getUserMedia = async () => Promise.reject(new DOMException('no', 'NotAllowedError'))
    answers.push(await ask(), [await record(), await record()])
    return answers
  })
  expect(answers).toEqual([
    ['{"value":"1"}', '{"value":"1"}'],
    ['{"value":"0"}', '{"value":"0"}'],
    ['refused', 'refused'],
  ])
})

test('a microphone that never gives a sound is refused', async ({ page }) => {
  await open(page)
  const code = await page.evaluate(() => {
    // as in Firefox on a computer without a loudspeaker
    AudioContext.prototype.resume = function () {
      return this.suspend()
    }
    return window
      .phoneHost!.connect(window)
      .phone.media.record()
      .then(String, (error) => error.code)
  })
  expect(code).toBe('failed')
})

test('a closed microphone leaves nothing behind in the browser', async ({ page }) => {
  await open(page)
  await page.evaluate(async () => {
    const { media } = window.phoneHost!.connect(window).phone
    for (let times = 0; times < 3; times++) await (await media.record({ duration: 100 })).finished
  })
  const browser = await page.context().newCDPSession(page)
  await browser.send('Performance.enable')
  await expect(async () => {
    await browser.send('HeapProfiler.collectGarbage')
    const { metrics } = await browser.send('Performance.getMetrics')
    expect(metrics.find(({ name }) => name === 'AudioHandlers')!.value).toBe(0)
  }).toPass()
})

test('what a web view records ends with it', async ({ page }) => {
  await page.route('**/hybrid/html/pages/tuner/index.html*', (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `<script>parent.phoneHost.connect(window).phone.media.record().then(() => (parent.recording = true))</script>`,
    }),
  )
  await open(page)
  await page.evaluate(() => window.phoneHost!.connect(window).phone.webviews.create('tuner', 'TUNER_WEBVIEW').show())
  await page.waitForFunction(() => 'recording' in window)
  const seconds = await page.evaluate(async () => {
    const { media, webviews } = window.phoneHost!.connect(window).phone
    webviews.get('TUNER_WEBVIEW')!.close()
    await Promise.resolve()
    return (await (await media.record({ duration: 100 })).finished).seconds
  })
  expect(seconds).toBe(0.1)
})

test('a sound plays to its end, from a file too, and a new source stops the old one', async ({ page }) => {
  await open(page)
  const log = await page.evaluate(async () => {
    const { files, media } = window.phoneHost!.connect(window).phone
    await files.write('_doc/tone.wav', await (await fetch('/tone-440-0.5.wav')).blob())
    const player = media.createPlayer({ src: '_doc/tone.wav', startTime: 0.2 })
    const log: unknown[] = []
    const ended = new Promise<void>((resolve) => player.on('ended', resolve))
    for (const event of ['play', 'pause', 'ended', 'error'] as const) player.on(event, () => log.push(event))
    await player.play()
    log.push(player.duration, player.currentTime >= 0.2)
    await ended
    player.src = '/tone-440-5.wav'
    await player.play()
    player.src = '/nothing.wav'
    log.push(player.paused)
    log.push(await player.play().catch((error) => error.code))
    const late = player.play().catch((error) => error.code)
    player.close()
    log.push(await late, player.src)
    return log
  })
  expect(log).toEqual(['play', 0.5, true, 'pause', 'ended', 'play', true, 'play', 'error', 'failed', 'cancelled', ''])
})

test('the play list tells its watchers, and stops after its track', async ({ page }) => {
  await open(page)
  const seen = await page.evaluate(async () => {
    const { media } = window.phoneHost!.connect(window).phone
    const track = (title: string) => ({ source: `/tone-440-${title}.wav`, title, performer: '', cover: '' })
    const list = media.createPlayList({ autoplay: true })
    list.set([track('1.0'), track('1.1')])
    const seen: string[] = []
    list.watch('page', ({ tracks, index, paused }) => {
      const state = `${tracks[index]!.title} ${paused ? 'silent' : 'sounds'}`
      if (seen.at(-1) !== state) seen.push(state)
    })
    list.play(0)
    // as long as both would take
    await new Promise((resolve) => setTimeout(resolve, 3000))
    return seen
  })
  expect(seen).toEqual(['1.0 sounds', '1.0 silent'])
})

/** A photo as cameras store it: lying on its side, with a note to turn it. */
const photo = (width: number, height: number) =>
  sharp({ create: { width, height, channels: 3, background: '#61c8e8' } })
    .withMetadata({ orientation: 6 })
    .jpeg()
    .toBuffer()

test('picked pictures keep name and order, and their size is the one that shows', async ({ page }) => {
  await open(page)
  const chooser = page.waitForEvent('filechooser')
  const picked = page.evaluate(async () => {
    const { media } = window.phoneHost!.connect(window).phone
    const paths = await media.pickPictures({ count: 2 })
    return Promise.all(paths.map((path) => media.pictureInfo(path)))
  })
  const files = await Promise.all(
    [60, 70, 80].map(async (width) => ({ name: '照片.jpg', mimeType: 'image/jpeg', buffer: await photo(width, 40) })),
  )
  await (await chooser).setFiles(files)
  const pictures = await picked
  expect(pictures.map(({ width, height }) => [width, height])).toEqual([
    [40, 60],
    [40, 70],
  ])
  for (const { path } of pictures) expect(path).toMatch(/\/照片\.jpg$/)
  expect(pictures[0]!.path).not.toBe(pictures[1]!.path)
})

test('pictures come from addresses too, cancelling rejects as such, and an unreadable picture rejects', async ({
  page,
}) => {
  await open(page)
  const info = await page.evaluate(() =>
    window.phoneHost!.connect(window).phone.media.pictureInfo('/static/musician/Violin.png?size=1'),
  )
  expect(info.path).toMatch(/^_temp\/.*\/Violin\.png$/)
  expect(info.width).toBeGreaterThan(0)

  const codes = await page.evaluate(async () => {
    const { files, media } = window.phoneHost!.connect(window).phone
    const code = (failing: Promise<unknown>) => failing.then(String, (error) => error.code)
    const picture = code(media.takePicture())
    document.querySelector('input[type=file]')!.dispatchEvent(new Event('cancel'))
    const broken = await files.temporary('broken.png', new Blob(['no picture']))
    return Promise.all([picture, code(media.pictureInfo(broken)), code(media.pictureInfo('/nothing.png'))])
  })
  expect(codes).toEqual(['cancelled', 'failed', 'missing'])
})

test('a video comes with size and duration', async ({ page }) => {
  await open(page)
  const film = await page.evaluate(async () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 64, height: 48 })
    const context = canvas.getContext('2d')!
    const recorder = new MediaRecorder(canvas.captureStream(30), { mimeType: 'video/webm' })
    const film = new Promise<Blob>((resolve) => (recorder.ondataavailable = ({ data }) => resolve(data)))
    recorder.start()
    const drawing = setInterval(() => context.fillRect(Math.random() * 60, 0, 9, 9), 20)
    await new Promise((resolve) => setTimeout(resolve, 1000))
    recorder.stop()
    clearInterval(drawing)
    return [...new Uint8Array(await (await film).arrayBuffer())]
  })
  const chooser = page.waitForEvent('filechooser')
  const picked = page.evaluate(() => window.phoneHost!.connect(window).phone.media.pickVideo({ from: ['camera'] }))
  await (await chooser).setFiles({ name: 'film.webm', mimeType: 'video/webm', buffer: Buffer.from(film) })
  const video = await picked
  expect(video).toMatchObject({ width: 64, height: 48, path: expect.stringMatching(/\/film\.webm$/) })
  expect(video.duration).toBeGreaterThan(0.2) // on a busy machine the recorder begins late
  expect(video.duration).toBeLessThan(1.5)
})

test('a film that only other phones can play is picked all the same', async ({ page }) => {
  await open(page)
  const chooser = page.waitForEvent('filechooser')
  const picked = page.evaluate(() => window.phoneHost!.connect(window).phone.media.pickVideo({ from: ['camera'] }))
  await (await chooser).setFiles({ name: 'film.3gp', mimeType: 'video/3gpp', buffer: Buffer.from('of an old phone') })
  expect(await picked).toEqual({ path: expect.stringMatching(/\/film\.3gp$/) })
})

test('saving to the album downloads the file under its name', async ({ page }) => {
  await open(page)
  const download = page.waitForEvent('download')
  await page.evaluate(async () => {
    const { files, media } = window.phoneHost!.connect(window).phone
    await media.saveToAlbum(await files.temporary('海报.txt', new Blob(['picture'])))
  })
  expect((await download).suggestedFilename()).toBe('海报.txt')
})

test('pictures show full screen from the chosen one, and the back key closes them', async ({ page }) => {
  await open(page)
  await page.evaluate(() => {
    const names = ['Violin', 'Flute', 'Trumpet']
    const pictures = names.map((name) => `/static/musician/${name}.png`)
    window.phoneHost!.connect(window).phone.media.preview(pictures, 2)
  })
  await expect(page.getByText('3 / 3')).toBeVisible()
  const finger = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', x?: number) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: x ? [{ x, y: 400 }] : [] })
  // on a busy machine the viewer is seen before it follows a finger
  await expect(async () => {
    if (await page.getByText('3 / 3').isVisible()) {
      await touch('touchStart', 320)
      for (const x of [250, 150, 50]) await touch('touchMove', x)
      await touch('touchEnd')
    }
    await expect(page.getByText('1 / 3')).toBeVisible({ timeout: 2000 })
  }).toPass()
  await goBack(page)
  await expect(page.getByText('1 / 3')).toBeHidden()
})
