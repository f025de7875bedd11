import { SAMPLE_RATE } from '../../../src/phone/plugins/soundEngine/ear'
import { createTransform, silentWave } from '../../../src/phone/plugins/soundEngine/fourier'
import type { Chance } from './chance'

/** Samples that are transformed at once. */
const SIZE = 2 ** 16

export const fromDecibels = (level: number) => 10 ** (level / 20)

export function powerOf(sound: Float32Array): number {
  let sum = 0
  for (const level of sound) sum += level * level
  return sum / sound.length
}

/** Adds the echo of an ordinary room, which dies away by 60 dB in `seconds` and is `below` dB softer than the sound. */
export function echoing(sound: Float32Array, seconds: number, below: number, chance: Chance): Float32Array {
  const length = Math.round(seconds * SAMPLE_RATE)
  const echo = new Float32Array(length)
  const first = Math.round(0.004 * SAMPLE_RATE)
  let energy = 0
  for (let i = first; i < length; i++) {
    echo[i] = chance.normal() * fromDecibels((-60 * i) / length)
    energy += echo[i]! ** 2
  }
  const gain = fromDecibels(-below) / Math.sqrt(energy)
  const heard = convolved(sound, echo)
  return heard.map((level, i) => gain * level + (sound[i] ?? 0))
}

/** Two stretches at once, one as the imaginary part of the other. */
function convolved(sound: Float32Array, echo: Float32Array): Float32Array {
  const transform = createTransform(SIZE)
  const response = silentWave(SIZE)
  response.real.set(echo)
  const of = transform(response)
  const [real, imaginary] = [of.real.slice(), of.imaginary.slice()]
  const step = SIZE - echo.length
  const heard = new Float32Array(sound.length)
  const wave = silentWave(SIZE)
  for (let start = 0; start < sound.length; start += 2 * step) {
    wave.real.fill(0).set(sound.subarray(start, start + step))
    wave.imaginary.fill(0).set(sound.subarray(start + step, start + 2 * step))
    const both = transform(wave)
    // forwards again with the parts swapped is backwards
    const product = silentWave(SIZE)
    for (let i = 0; i < SIZE; i++) {
      product.imaginary[i] = both.real[i]! * real[i]! - both.imaginary[i]! * imaginary[i]!
      product.real[i] = both.real[i]! * imaginary[i]! + both.imaginary[i]! * real[i]!
    }
    const back = transform(product)
    for (let i = 0; i < SIZE; i++) {
      if (start + i < heard.length) heard[start + i]! += back.imaginary[i]! / SIZE
      if (start + step + i < heard.length) heard[start + step + i]! += back.real[i]! / SIZE
    }
  }
  return heard
}

/** The hum and hiss of a room. */
export function noise(length: number, chance: Chance): Float32Array {
  let low = 0
  return new Float32Array(length).map(() => {
    const hiss = chance.next() - 0.5
    low += 0.03 * (hiss - low)
    return 0.3 * hiss + 2 * low
  })
}

/** Syllables, as people talk: a voice of overtones that begins sharply and glides. */
export function talk(seconds: number, chance: Chance): Float32Array {
  const sound = new Float32Array(Math.round(seconds * SAMPLE_RATE))
  const voice = chance.between(100, 220)
  for (let at = chance.between(0, 0.3); at < seconds;) {
    const length = chance.between(0.08, 0.3)
    const glide = chance.between(-0.3, 0.3)
    const formants = [chance.between(300, 800), chance.between(900, 2200)]
    const loudness = chance.between(0.4, 1)
    const overtones = Array.from({ length: 20 }, (_, n) =>
      formants.reduce((sum, formant) => sum + 1 / (1 + (((n + 1) * voice - formant) / 120) ** 2), 0.03),
    )
    let phase = 0
    for (let i = 0; i < length * SAMPLE_RATE; i++) {
      const time = i / SAMPLE_RATE
      phase += (2 * Math.PI * voice * (1 + (glide * time) / length)) / SAMPLE_RATE
      const shape = loudness * Math.min(1, time / 0.015, (length - time) / 0.05)
      const place = Math.round(at * SAMPLE_RATE) + i
      if (place < sound.length)
        sound[place]! += shape * overtones.reduce((sum, level, n) => sum + level * Math.sin((n + 1) * phase), 0)
    }
    at += length + chance.between(0.02, 0.35)
  }
  return sound
}

/** A fan: its blades hum, its air hisses. */
export function fan(seconds: number, chance: Chance): Float32Array {
  const sound = noise(Math.round(seconds * SAMPLE_RATE), chance)
  const hum = chance.between(90, 130)
  return sound.map((air, i) => {
    const phase = (2 * Math.PI * hum * i) / SAMPLE_RATE
    return air + 0.1 * Math.sin(phase) + 0.05 * Math.sin(2 * phase) + 0.03 * Math.sin(3 * phase)
  })
}

/** A small loudspeaker plays nothing below 300 Hz. */
export function smallSpeaker(sound: Float32Array): Float32Array {
  const share = Math.exp((-2 * Math.PI * 300) / SAMPLE_RATE)
  let heard = sound
  for (let order = 0; order < 3; order++) {
    let [last, low] = [0, 0]
    heard = heard.map((level) => {
      low = share * (low + level - last)
      last = level
      return low
    })
  }
  return heard
}

/** Crossings of a tone's wave to either side that shape one sample. */
const WIDTH = 16

/** The same sound with fewer samples a second. */
export function resampled(sound: Float32Array, rate: number): Float32Array {
  const step = SAMPLE_RATE / rate
  const reach = Math.floor(WIDTH * step)
  const shapeAfter = (rest: number) =>
    Float32Array.from({ length: 2 * reach }, (_, i) => {
      const x = (Math.PI * (i + 1 - reach - rest)) / step
      return ((0.5 + 0.5 * Math.cos(x / WIDTH)) * (x ? Math.sin(x) / x : 1)) / step
    })
  /** A new sample lies between two others, or on one: there are few such places, so they are reckoned once. */
  const shapes: Float32Array[] = []
  return new Float32Array(Math.floor(sound.length / step)).map((_, i) => {
    const rest = (i * SAMPLE_RATE) % rate
    const shape = (shapes[rest] ??= shapeAfter(rest / rate))
    const first = (i * SAMPLE_RATE - rest) / rate + 1 - reach
    let sum = 0
    for (let k = 0; k < shape.length; k++) sum += shape[k]! * (sound[first + k] ?? 0)
    return sum
  })
}
