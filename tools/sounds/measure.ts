/** How alike two stretches are, from -1 to 1. */
export function likeness(samples: ArrayLike<number>, a: number, b: number, length: number): number {
  let [both, ofA, ofB] = [0, 0, 0]
  for (let i = 0; i < length; i++) {
    const [x, y] = [samples[a + i]!, samples[b + i]!]
    both += x * y
    ofA += x * x
    ofB += y * y
  }
  return both / Math.sqrt(ofA * ofB || 1)
}

/**
 * The pitch in cents above a note, which may be off by a semitone: the mean of many short looks, so that a vibrato
 * counts with its middle. Loud moments count most.
 */
export function centsOff(samples: ArrayLike<number>, rate: number, note: number): number {
  const expected = rate / (440 * 2 ** ((note - 69) / 12))
  const length = Math.ceil(Math.max(4 * expected, rate * 0.03))
  let [sum, weights] = [0, 0]
  for (let at = 0; at + 2.2 * length < samples.length; at += length) {
    const weight = energy(samples, at, length)
    sum += weight * 1200 * Math.log2(expected / periodAt(samples, at, length, expected))
    weights += weight
  }
  return sum / weights
}

function energy(samples: ArrayLike<number>, at: number, length: number): number {
  let sum = 0
  for (let i = at; i < at + length; i++) sum += samples[i]! ** 2
  return sum
}

/** Finds one period, then refines it over as many as fit into the length. */
function periodAt(samples: ArrayLike<number>, at: number, length: number, expected: number): number {
  let period = expected
  let reach = expected * 0.06
  for (let periods = 1; periods * expected <= length; periods *= 2) {
    period = bestLag(samples, at, length, periods * period, periods === 1 ? reach : Math.max(1.5, reach)) / periods
    reach = 2
  }
  return period
}

function bestLag(samples: ArrayLike<number>, at: number, length: number, around: number, reach: number): number {
  const first = Math.max(1, Math.floor(around - reach))
  const scores = Array.from({ length: Math.ceil(2 * reach) + 2 }, (_, i) =>
    likeness(samples, at, at + first + i, length),
  )
  const best = scores.indexOf(Math.max(...scores))
  const [before, peak, after] = [scores[best - 1], scores[best]!, scores[best + 1]]
  if (before === undefined || after === undefined) return first + best
  return first + best + (before - after) / (2 * (before - 2 * peak + after) || 1)
}

/** Loudness in dB as ears have it, after ITU-R BS.1770: low notes count less, high ones more. */
export function loudness(samples: ArrayLike<number>, rate: number): number {
  const heard = highPass(highShelf(samples, rate), rate)
  return 10 * Math.log10(heard.reduce((sum, x) => sum + x * x, 0) / heard.length + 1e-12)
}

type Filter = [b0: number, b1: number, b2: number, a1: number, a2: number]

function highShelf(samples: ArrayLike<number>, rate: number) {
  const [k, q, gain] = [Math.tan((Math.PI * 1681.97) / rate), 0.7072, 10 ** (4 / 20)]
  const [half, a0] = [gain ** 0.4997, 1 + k / q + k * k]
  return filter(samples, [
    (gain + (half * k) / q + k * k) / a0,
    (2 * (k * k - gain)) / a0,
    (gain - (half * k) / q + k * k) / a0,
    (2 * (k * k - 1)) / a0,
    (1 - k / q + k * k) / a0,
  ])
}

function highPass(samples: ArrayLike<number>, rate: number) {
  const [k, q] = [Math.tan((Math.PI * 38.135) / rate), 0.5003]
  const a0 = 1 + k / q + k * k
  return filter(samples, [1, -2, 1, (2 * (k * k - 1)) / a0, (1 - k / q + k * k) / a0])
}

function filter(samples: ArrayLike<number>, [b0, b1, b2, a1, a2]: Filter): Float64Array {
  const out = new Float64Array(samples.length)
  let [x1, x2, y1, y2] = [0, 0, 0, 0]
  for (let i = 0; i < out.length; i++) {
    const x = samples[i]!
    const y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2
    out[i] = y
    ;[x2, x1, y2, y1] = [x1, x, y1, y]
  }
  return out
}
