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

interface Layer {
  /** How far it looks around, and how many channels it gets and gives. */
  size: readonly [moments: number, tones: number, from: number, to: number]
  /** It answers for every so many tones. */
  every: number
  isLikelihood?: boolean
}

/** In the order of the file: each has its weights there, and then a number to begin with for each channel. */
const LAYERS = {
  overtones: { size: [3, 39, 8, 8], every: 1 },
  pitches: { size: [5, 5, 8, 1], every: 1, isLikelihood: true },
  around: { size: [7, 7, 1, 32], every: 3 },
  sounding: { size: [7, 3, 32, 1], every: 1, isLikelihood: true },
  rising: { size: [5, 5, 8, 32], every: 3 },
  struck: { size: [3, 3, 33, 1], every: 1, isLikelihood: true },
} satisfies Record<string, Layer>
type LayerName = keyof typeof LAYERS

export const KEYS = 88
const TONES = 3 * KEYS

/**
 * A small network that hears which keys of a piano are struck. `soundIn` gives the sound as it sees it. Answers for an
 * area, in which the tones are keys, how likely each was struck at each moment.
 */
export function networkOf(weights: Float32Array, soundIn: (area: Area) => Picture) {
  const parts = new Map<LayerName, { factors: Float32Array; begin: Float32Array }>()
  let place = 0
  for (const [name, { size }] of Object.entries(LAYERS)) {
    const [moments, tones, from, to] = size
    const begin = place + moments * tones * from * to
    parts.set(name as LayerName, {
      factors: weights.subarray(place, begin),
      begin: weights.subarray(begin, begin + to),
    })
    place = begin + to
  }

  return function struck(asked: Area): Float32Array {
    const near = neededFor('struck', asked, KEYS)
    const around = neededFor('sounding', near, KEYS)
    const pitched = neededFor('around', around, TONES)
    const full = neededFor('pitches', pitched, TONES)
    const sound = soundIn(neededFor('overtones', full, TONES))

    const pitches = look('pitches', look('overtones', sound, full), pitched)
    const sounding = look('sounding', look('around', pitches, around), near)
    return look('struck', beside(sounding, look('rising', sound, near)), asked).values
  }

  function look(name: LayerName, picture: Picture, area: Area): Picture {
    const { size, every, isLikelihood }: Layer = LAYERS[name]
    const [moments, tones, from, to] = size
    const { factors, begin } = parts.get(name)!
    const values = new Float32Array(area.moments * area.tones * to)
    const sums = new Float32Array(to)
    const row = picture.tones * from
    for (let m = 0, at = 0; m < area.moments; m++) {
      const firstMoment = area.moment + m - (moments >> 1) - picture.moment
      for (let t = 0; t < area.tones; t++, at += to) {
        const firstTone = every * (area.tone + t) - ((tones - every) >> 1) - picture.tone
        // beyond the edge there is nothing
        const skipped = Math.max(0, -firstTone)
        const length = (Math.min(tones, picture.tones - firstTone) - skipped) * from
        sums.set(begin)
        for (let i = Math.max(0, -firstMoment); i < moments && firstMoment + i < picture.moments; i++)
          add(
            sums,
            picture.values,
            (firstMoment + i) * row + (firstTone + skipped) * from,
            length,
            factors,
            (i * tones + skipped) * from * to,
          )
        for (let c = 0; c < to; c++)
          values[at + c] = isLikelihood ? 1 / (1 + Math.exp(-sums[c]!)) : Math.max(0, sums[c]!)
      }
    }
    return { ...area, channels: to, values }
  }
}

/** What a layer has to see to answer for an area. */
function neededFor(name: LayerName, { moment, moments, tone, tones }: Area, width: number): Area {
  const { size, every } = LAYERS[name]
  const first = every * tone - ((size[1] - every) >> 1)
  const last = first + every * (tones - 1) + size[1]
  const low = Math.max(0, first)
  return {
    moment: moment - (size[0] >> 1),
    moments: moments + size[0] - 1,
    tone: low,
    tones: Math.min(width, last) - low,
  }
}

/** Adds the products of a stretch of a picture with the factors of each channel: eight channels at once, or the only one. */
function add(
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
function beside(one: Picture, other: Picture): Picture {
  const channels = one.channels + other.channels
  const values = new Float32Array((one.values.length / one.channels) * channels)
  for (let i = 0; i * channels < values.length; i++) {
    values.set(one.values.subarray(i * one.channels, (i + 1) * one.channels), i * channels)
    values.set(other.values.subarray(i * other.channels, (i + 1) * other.channels), i * channels + one.channels)
  }
  return { ...one, channels, values }
}
