import { SAMPLE_RATE } from '../../../src/phone/plugins/soundEngine/ear'
import { Chance } from './chance'

const SECONDS = 4
/** Seconds in which a cracked note sounds an octave or a fifth above that. */
const CRACKED = 0.07

/** A note as no soundfont has it: breath, vibrato, and now and then a start that cracks. */
export function sung(pitch: number): Float64Array {
  const chance = new Chance(pitch)
  const [breath, depth, speed] = [chance.between(0.02, 0.25), chance.between(0, 0.35), chance.between(4.5, 6.5)]
  const cracked = chance.happens(0.25) ? chance.oneOf([2, 3]) : 1
  const fading = chance.between(0.8, 1.6)
  const odd = chance.happens(0.3) ? 0.15 : 1
  const frequency = 440 * 2 ** ((pitch - 69) / 12)
  const overtones = Array.from({ length: 16 }, (_, n) => (n % 2 ? odd : 1) / (n + 1) ** fading)
  let [phase, air] = [0, 0]
  return Float64Array.from({ length: SECONDS * SAMPLE_RATE }, (_, i) => {
    const time = i / SAMPLE_RATE
    const sway = depth * Math.min(1, time / 0.4) * Math.sin(2 * Math.PI * speed * time)
    phase += (2 * Math.PI * frequency * 2 ** (sway / 12) * (time < CRACKED ? cracked : 1)) / SAMPLE_RATE
    air += 0.3 * (chance.next() - 0.5 - air)
    const tone = overtones.reduce((sum, level, n) => sum + level * Math.sin((n + 1) * phase), 0)
    // the breath is there first
    return Math.min(1, time / 0.06) * tone + (breath + 0.5 * Math.exp(-time / 0.03)) * air * 4
  })
}
