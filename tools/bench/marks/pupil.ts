import type { Chance } from './chance'
import type { Home } from './homes'
import { type Asked, MISTAKES, type Sounding } from './notes'
import { misreading, slipping, softly } from './slips'

/** How far a mistake is off beyond what the level allows, in seconds and in semitones. */
const CLEARLY = 0.08

interface Level {
  /** How far a note may be off, in seconds and in semitones. */
  margin: number
  tolerance: number
  /** Each of its notes is in tune, or none. */
  isPiano: boolean
}

/** Plays as pupils do: a little out of tune and time, with a clear mistake now and then, which it notes on the steps. */
export function perform(
  steps: Asked[],
  level: Level,
  chance: Chance,
  home: Home = {},
  otherHand: Sounding[] = [],
): Sounding[] {
  const { hasRests, lag = 0, drift = 0, flat } = home
  const carelessness = chance.oneOf([0, 0.05, 0.12])
  const tuning = chance.between(-0.25, 0.25)
  const slides = chance.happens(0.4) && !level.isPiano
  const unsteady = chance.between(0.005, 0.02)
  const legato = chance.between(0.8, 1)
  const notes: Sounding[] = []
  let lastMistake = -3

  steps.forEach((step, i) => {
    const [before, after] = [steps[i - 1], steps[i + 1]]
    const last = notes.at(-1)
    if (!step.pitches.length) {
      if (!hasRests || !last || before!.mistake || step.length < 0.3 || !chance.happens(2 * carelessness)) return
      step.mistake = 'a note'
      lastMistake = i
      const pitch = Math.round(last.pitch) + chance.oneOf([-2, 2])
      notes.push({ start: step.start, length: legato * step.length, pitch, slide: { from: 0, seconds: 0 } })
      return
    }
    if (step.isTied) {
      if (last && !before!.mistake) last.length = step.start + legato * step.length - last.start
      return
    }
    // each stands alone, so that its neighbours are right
    if (before && i - lastMistake > 2 && !after?.isTied)
      step.mistake = mistakeFor(step, before, level, carelessness, chance)
    if (step.mistake) lastMistake = i
    if (step.mistake === 'left out') return

    let start = step.start + Math.max(-2, Math.min(2, chance.normal())) * unsteady
    if (step.mistake === 'late') start = step.start + level.margin + CLEARLY
    if (step.mistake === 'early') {
      start = step.start - earlyMargin(step, before!, level) - CLEARLY
      if (last) last.length = Math.min(last.length, start - last.start)
    }
    let off = Math.max(-0.25, Math.min(0.25, tuning + (level.isPiano ? 0 : 0.03) * chance.normal()))
    if (step.mistake === 'off pitch') off = Math.sign(off) * chance.between(level.tolerance + CLEARLY, 0.46)
    if (step.mistake === 'wrong') off += wrongBy(step, before!, after, chance)
    if (flat && !step.mistake) off = -flat.to
    const slide = flat
      ? { from: flat.from, seconds: Math.min(0.25, 0.35 * step.length) }
      : { from: slides ? chance.between(0, 0.6) : 0, seconds: Math.min(0.15, 0.35 * step.length) }
    const length = Math.max(0.05, step.start + legato * step.length - start)
    for (const pitch of step.pitches) notes.push({ start, length, pitch: pitch + off, slide })
  })
  const beat = level.margin / level.tolerance
  const end = steps.at(-1)!.start + 0.01
  const late = notes.map((note) => ({ ...note, start: note.start + (lag + (drift * note.start) / end) * beat }))
  const own = softly(misreading(late, steps, home.reads), home.softer)
  const all = otherHand.length ? [...own, ...otherHand].sort((a, b) => a.start - b.start) : own
  return slipping(all, steps, beat, home, chance)
}

const earlyMargin = ({ length }: Asked, before: Asked, { margin }: Level) =>
  length < 2 * margin ? margin : Math.min(margin, before.length / 2)

function mistakeFor(step: Asked, before: Asked, level: Level, carelessness: number, chance: Chance): Asked['mistake'] {
  if (before.pitches[0] === step.pitches[0]) {
    // of a note that sounds already nobody can tell when it is struck again
    return chance.happens(2 * carelessness) ? chance.oneOf(['left out', 'left out', 'wrong']) : undefined
  }
  if (!chance.happens(carelessness)) return
  if (step.pitches.length > 1) return 'left out'
  const mistake = chance.oneOf(MISTAKES)
  // where there is no room for the one, another is made
  if (mistake === 'late' && level.margin + CLEARLY > 0.6 * step.length) return 'wrong'
  const room = before.pitches.length ? 0.6 * before.length : 0
  if (mistake === 'early' && earlyMargin(step, before, level) + CLEARLY > room) return 'left out'
  if (mistake === 'off pitch' && (level.isPiano || level.tolerance > 0.35 || step.length < 0.3)) return 'wrong'
  return mistake
}

/** A neighbour on the instrument, or the note before or after. */
function wrongBy({ pitches }: Asked, before: Asked, after: Asked | undefined, chance: Chance): number {
  const neighbours = [before, after].flatMap((step) => step?.pitches[0] ?? []).map((pitch) => pitch - pitches[0]!)
  return chance.oneOf([-2, -1, -1, 1, 1, 2, ...neighbours].filter((by) => by % 12))
}
