import { FIRST_SIZE, firstLayer, RELATED, type Scaling } from './firstLayer'
import { add, type Area, beside, type Picture } from './picture'
import { type Spectrum, TONES as HEARD } from './spectrum'

interface Layer {
  /** How far it looks around, and how many channels it gets and gives. */
  size: readonly [moments: number, tones: number, from: number, to: number]
  /** It answers for every so many tones. */
  every: number
  isLikelihood?: boolean
}

/** In the order of the file: each has its weights there, and then a number to begin with for each channel. */
const LAYERS = {
  overtones: { size: FIRST_SIZE, every: 1 },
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
 * A small network that hears which keys of a piano are struck. Answers for an area, in which the tones are keys, how likely
 * each was struck at each moment.
 */
export function networkOf(weights: Float32Array, spectrum: Spectrum, scalingAt: (moment: number) => Scaling) {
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

  const first = parts.get('overtones')!
  const overtonesIn = firstLayer(first.factors, first.begin, spectrum, TONES)

  return function struck(asked: Area): Float32Array {
    const near = neededFor('struck', asked, KEYS)
    const around = neededFor('sounding', near, KEYS)
    const pitched = neededFor('around', around, TONES)
    const full = neededFor('pitches', pitched, TONES)
    const scaling = scalingAt(asked.moment + (asked.moments >> 1))

    const pitches = look('pitches', overtonesIn(full, scaling), pitched)
    const sounding = look('sounding', look('around', pitches, around), near)
    const rising = look('rising', soundIn(neededFor('rising', near, TONES), scaling), near)
    return look('struck', beside(sounding, rising), asked).values
  }

  function soundIn(area: Area, { factor, shift }: Scaling): Picture {
    const { moment, moments, tone, tones } = area
    const values = new Float32Array(moments * tones * RELATED.length)
    let at = 0
    for (let m = moment; m < moment + moments; m++) {
      const levels = spectrum(m)
      for (let t = tone; t < tone + tones; t++)
        for (const by of RELATED) values[at++] = t + by >= 0 && t + by < HEARD ? factor * levels[t + by]! + shift : 0
    }
    return { ...area, channels: RELATED.length, values }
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
