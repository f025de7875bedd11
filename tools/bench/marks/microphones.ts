import { fromDecibels } from './acoustics'

/** Phones that work on the sound though they are asked not to. */
export const microphones = { 'automatic gain': evened, 'noise suppression': suppressed }

/** Samples over which a level is followed: 10 ms. */
const BLOCK = 480

const levelsOf = (sound: Float32Array) =>
  Array.from({ length: Math.ceil(sound.length / BLOCK) }, (_, i) => {
    const block = sound.subarray(i * BLOCK, (i + 1) * BLOCK)
    return 10 * Math.log10(block.reduce((sum, x) => sum + x * x, 0) / block.length + 1e-9)
  })

const shaped = (sound: Float32Array, gains: number[]) =>
  sound.map((level, i) => {
    const at = Math.min(gains.length - 1, Math.floor(i / BLOCK))
    const next = Math.min(gains.length - 1, at + 1)
    const gain = gains[at]! + ((gains[next]! - gains[at]!) * (i % BLOCK)) / BLOCK
    return Math.max(-1, Math.min(1, level * fromDecibels(gain)))
  })

/** Automatic gain: soft sounds grow louder within a second, loud ones softer at once. */
function evened(sound: Float32Array): Float32Array {
  let gain = 10
  return shaped(
    sound,
    levelsOf(sound).map((level) => {
      const wanted = Math.min(30, -18 - level)
      gain += (wanted - gain) * (wanted < gain ? 0.3 : 0.01)
      return gain
    }),
  )
}

/** Noise suppression: what is near the floor is cut, and what stands still sinks as if it were noise. */
function suppressed(sound: Float32Array): Float32Array {
  let [floor, slow, gain] = [-60, -60, 0]
  return shaped(
    sound,
    levelsOf(sound).map((level) => {
      floor += level < floor ? 0.3 * (level - floor) : 0.02
      slow += 0.01 * (level - slow)
      const still = Math.max(0, 1 - Math.abs(level - slow) / 3)
      const wanted = level < floor + 8 ? -25 : -8 * still
      gain += 0.2 * (wanted - gain)
      return gain
    }),
  )
}
