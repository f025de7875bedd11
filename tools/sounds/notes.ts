// Notes of every instrument, for whoever tries the app's hearing.
import type { Page } from '@playwright/test'
import type { Zone } from '../../src/engine/sounds/presets'
import presets from '../../src/engine/sounds/presets.json' with { type: 'json' }
import { SAMPLE_RATE } from '../../src/phone/plugins/soundEngine/ear'

/** The lowest and the highest note that is played on each instrument, as it sounds. */
export const RANGES = {
  Flute: [60, 93],
  Oboe: [58, 88],
  Clarinet: [50, 89],
  Bassoon: [34, 72],
  Saxophone: [49, 81],
  TenorSaxophone: [44, 76],
  Trumpet: [54, 82],
  Horn: [41, 77],
  Trombone: [40, 72],
  Tuba: [28, 60],
  Violin: [55, 93],
  Viola: [48, 84],
  Cello: [36, 76],
  Contrabass: [28, 62],
  Piano: [28, 84],
  ClassicalGuitar: [40, 83],
  Erhu: [62, 86],
  Guzheng: [38, 86],
} as const

export type Instrument = keyof typeof RANGES
export const INSTRUMENTS = Object.keys(RANGES) as Instrument[]

/** Seconds of silence before each note. */
export const SILENCE = 0.3
const SECONDS = 1.5

/** Notes as the app's own recording of the instrument gives them. The page is one of the app's address. */
export async function recorded(page: Page, instrument: Instrument, notes: readonly number[]): Promise<Float32Array[]> {
  const tones = notes.map((note) => {
    const zone: Zone = presets[instrument].zones.find(({ low, high }) => low <= note && note <= high)!
    return { ...zone, rate: 2 ** ((100 * note - zone.pitch) / 1200) }
  })
  const takes = await page.evaluate(
    async ([file, tones, silence, seconds]) => {
      const bytes = await (await fetch(`/static/sounds/${file}.flac`)).arrayBuffer()
      const buffer = await new OfflineAudioContext(1, 1, 48_000).decodeAudioData(bytes)
      const sounds = tones.map(async ({ start, loop, end, rate }) => {
        const context = new OfflineAudioContext(1, seconds * 48_000, 48_000)
        const source = new AudioBufferSourceNode(context, {
          buffer,
          playbackRate: rate,
          loop: loop !== undefined,
          loopStart: (loop ?? 0) / 48_000,
          loopEnd: end / 48_000,
        })
        source.connect(context.destination)
        source.start(silence, start / 48_000)
        return Array.from((await context.startRendering()).getChannelData(0), (level) => Math.round(32767 * level))
      })
      return Promise.all(sounds)
    },
    [instrument, tones, SILENCE, SECONDS] as const,
  )
  return takes.map((take) => Float32Array.from(take, (level) => level / 32767))
}

/**
 * A tone with the overtones of a recorded note that stands still, with exactly the note's frequency: recordings waver by
 * some cents, so nothing finer can be told by them.
 */
export function steadied(take: Float32Array, note: number): Float32Array {
  const fundamental = 440 * 2 ** ((note - 69) / 12)
  const from = SAMPLE_RATE * (SILENCE + 0.5)
  const length = Math.round((Math.round(0.5 * fundamental) / fundamental) * SAMPLE_RATE)
  const tone = new Float32Array(take.length)
  for (let frequency = fundamental; frequency < 16_000; frequency += fundamental) {
    const turn = (2 * Math.PI * frequency) / SAMPLE_RATE
    let [real, imaginary] = [0, 0]
    for (let i = 0; i < length; i++) {
      real += take[from + i]! * Math.cos(turn * i)
      imaginary += take[from + i]! * Math.sin(turn * i)
    }
    for (let i = SAMPLE_RATE * SILENCE; i < tone.length; i++)
      tone[i]! += (2 / length) * (real * Math.cos(turn * i) + imaginary * Math.sin(turn * i))
  }
  return tone
}

/** The hiss of a quiet room. */
export function inRoom(sound: Float32Array): Float32Array {
  let seed = 1
  const hiss = () => (seed = (seed * 16807) % 2147483647) / 2147483647 - 0.5
  return sound.map((level) => level + 0.001 * hiss())
}
