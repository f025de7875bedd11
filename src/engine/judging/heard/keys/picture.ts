/** A stretch of moments and tones. */
export interface Area {
  moment: number
  moments: number
  tone: number
  tones: number
}

/** So many numbers for each tone of each moment. */
export interface Picture extends Area {
  channels: number
  values: Float32Array
}

/** Adds the products of a stretch of a picture with the factors of each channel: eight channels at once, or the only one. */
export function add(
  sums: Float32Array,
  values: Float32Array,
  place: number,
  length: number,
  factors: Float32Array,
  first: number,
) {
  const channels = sums.length
  if (channels === 1) {
    let sum = 0
    for (let i = 0; i < length; i++) sum += values[place + i]! * factors[first + i]!
    sums[0]! += sum
    return
  }
  for (let c = 0; c < channels; c += 8) {
    let [a, b, d, e, f, g, h, j] = [0, 0, 0, 0, 0, 0, 0, 0]
    for (let i = 0, k = first + c; i < length; i++, k += channels) {
      const value = values[place + i]!
      a += value * factors[k]!
      b += value * factors[k + 1]!
      d += value * factors[k + 2]!
      e += value * factors[k + 3]!
      f += value * factors[k + 4]!
      g += value * factors[k + 5]!
      h += value * factors[k + 6]!
      j += value * factors[k + 7]!
    }
    sums[c]! += a
    sums[c + 1]! += b
    sums[c + 2]! += d
    sums[c + 3]! += e
    sums[c + 4]! += f
    sums[c + 5]! += g
    sums[c + 6]! += h
    sums[c + 7]! += j
  }
}

/** Two pictures of the same area as one. */
export function beside(one: Picture, other: Picture): Picture {
  const channels = one.channels + other.channels
  const values = new Float32Array((one.values.length / one.channels) * channels)
  for (let i = 0; i * channels < values.length; i++) {
    values.set(one.values.subarray(i * one.channels, (i + 1) * one.channels), i * channels)
    values.set(other.values.subarray(i * other.channels, (i + 1) * other.channels), i * channels + one.channels)
  }
  return { ...one, channels, values }
}
