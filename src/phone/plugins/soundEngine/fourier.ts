/** Complex numbers. */
export interface Wave {
  real: Float64Array
  imaginary: Float64Array
}

export const silentWave = (size: number): Wave => ({ real: new Float64Array(size), imaginary: new Float64Array(size) })

/** Makes the Fourier transform of `size` numbers, a power of two. Its answer holds until it is called again. */
export function createTransform(size: number) {
  const cosines = Float64Array.from({ length: size }, (_, i) => Math.cos((2 * Math.PI * i) / size))
  const sines = Float64Array.from({ length: size }, (_, i) => -Math.sin((2 * Math.PI * i) / size))
  const [odd, even] = [silentWave(size), silentWave(size)]

  return function transform(wave: Wave): Wave {
    let from = wave
    let stride = 1
    for (; 4 * stride <= size; stride *= 4) {
      const to = from === odd ? even : odd
      joinFour(from, to, stride)
      from = to
    }
    if (stride === size) return from
    const to = from === odd ? even : odd
    joinTwo(from, to, stride)
    return to
  }

  // the hottest code of the app: no destructuring here, it costs as much as the sums

  /** Four at a time is twice as quick as two. */
  function joinFour({ real, imaginary }: Wave, to: Wave, stride: number) {
    const toReal = to.real
    const toImaginary = to.imaginary
    const quarter = size / 4
    for (let k = 0; k < quarter; k += stride) {
      const cos1 = cosines[k]!
      const sin1 = sines[k]!
      const cos2 = cosines[2 * k]!
      const sin2 = sines[2 * k]!
      const cos3 = cosines[3 * k]!
      const sin3 = sines[3 * k]!
      for (let i = k; i < k + stride; i++) {
        const ar = real[i]!
        const ai = imaginary[i]!
        const br = real[i + quarter]!
        const bi = imaginary[i + quarter]!
        const cr = real[i + 2 * quarter]!
        const ci = imaginary[i + 2 * quarter]!
        const dr = real[i + 3 * quarter]!
        const di = imaginary[i + 3 * quarter]!
        const at = i + 3 * k
        toReal[at] = ar + cr + br + dr
        toImaginary[at] = ai + ci + bi + di
        const xr = ar - cr + bi - di
        const xi = ai - ci + dr - br
        toReal[at + stride] = xr * cos1 - xi * sin1
        toImaginary[at + stride] = xr * sin1 + xi * cos1
        const yr = ar + cr - br - dr
        const yi = ai + ci - bi - di
        toReal[at + 2 * stride] = yr * cos2 - yi * sin2
        toImaginary[at + 2 * stride] = yr * sin2 + yi * cos2
        const zr = ar - cr - bi + di
        const zi = ai - ci - dr + br
        toReal[at + 3 * stride] = zr * cos3 - zi * sin3
        toImaginary[at + 3 * stride] = zr * sin3 + zi * cos3
      }
    }
  }

  function joinTwo({ real, imaginary }: Wave, to: Wave, stride: number) {
    for (let i = 0; i < stride; i++) {
      to.real[i] = real[i]! + real[i + stride]!
      to.imaginary[i] = imaginary[i]! + imaginary[i + stride]!
      to.real[i + stride] = real[i]! - real[i + stride]!
      to.imaginary[i + stride] = imaginary[i]! - imaginary[i + stride]!
    }
  }
}
