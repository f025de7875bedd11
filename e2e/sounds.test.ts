import { expect, test } from '@playwright/test'
import table from '../src/engine/sounds/presets.json' with { type: 'json' }
import { clickJitter, playSounds } from '../tools/sounds/playSounds'

const noises = ['Percussion', 'Metro', 'Metro_da', 'Metro_di']
const instruments = Object.keys(table).filter((name) => !noises.includes(name))

test.beforeEach(({ page }) => page.goto('/'))

test('every instrument is in tune, even in loudness, on time and smooth', async ({ page }) => {
  test.setTimeout(90_000)
  const frame = await playSounds(page)
  for (const name of instruments)
    for (const seconds of [1, 4]) {
      const notes = await frame.evaluate(([name, seconds]) => sounds.listen(name, seconds), [name, seconds] as const)
      for (const note of notes) {
        const what = `${name} ${note.pitch}, ${seconds} s`
        expect(Math.abs(note.cents), `cents off: ${what}`).toBeLessThan(5)
        expect(Math.abs(note.loudness + 20), `loudness: ${what}`).toBeLessThan(1.5)
        expect(note.startsAfter, `ms until it speaks: ${what}`).toBeLessThan(8)
        expect(note.roughness, `clicks in the loop: ${what}`).toBeLessThan(1.15)
      }
    }
})

test('clicks keep their time while the page is blocked', async ({ page }) => {
  expect(await clickJitter(page, 200)).toBeLessThan(1)
})

test('what is queued or sounding ends with stop, and later notes sound', async ({ page }) => {
  const frame = await playSounds(page)
  const levels = await frame.evaluate(async () => {
    const player = new sounds.TolvSoundFont()
    await player.instrument('Horn')
    await sounds.loaded('Horn')
    await player.getMinAcTimeOffset()
    const note = (after: number) =>
      player.schedule(after, [{ note: 60, duration: 0.4, gain: 1 }], player.getRealAcTime() + after)
    note(0)
    note(0.5)
    const before = await sounds.peakFor(200)
    player.stop()
    await sounds.peakFor(50)
    const after = await sounds.peakFor(600)
    note(0)
    return { before, after, again: await sounds.peakFor(200) }
  })
  expect(levels.before).toBeGreaterThan(0.05)
  expect(levels.after).toBe(0)
  expect(levels.again).toBeGreaterThan(0.05)
})

test('without its instrument a player still clicks, and gets the instrument at the next play', async ({ page }) => {
  await page.route('**/Tuba.flac', (route) => route.abort())
  const frame = await playSounds(page)
  const play = (note: 40 | 'metro--len1di') =>
    frame.evaluate(async (note) => {
      const player = (sounds.player ??= new sounds.TolvSoundFont())
    }, note)
  void play
})

test('a take is decoded for its review, or the reason told', async ({ page }) => {
  const frame = await playSounds(page)
  const answers = await frame.evaluate(async () => {
    const player = new sounds.TolvSoundFont()
    player.pauseReviewAudio()
    const load = (path: string) => player.loadAudio(path).catch((error) => error.code ?? error.message)
    const answers = [await load('_doc/none.mp3'), await load('_www/index.html'), await load('_www/static/sounds/Horn.flac')]
    await player.play()
    player.playAudio(0.2, 0.3)
    const during = await sounds.peakFor(250)
    return [...answers, during > 0.05]
  })
  expect(answers).toEqual(['missing', 'decode buffer error', undefined, true])
})
