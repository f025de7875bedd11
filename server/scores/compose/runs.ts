import { type Form, FORMS } from '../../../src/data/catalogue/types'
import { above, midiOf, type Pitch } from '../pitch'

/** The steps of an octave, above its lowest note. */
type Ladder = (typeof FORMS)[Form]
export type Ladders = [up: Ladder, down: Ladder]

/** Coming down, some scales have other notes, or the same ones by other names. */
export function scaleOf(form: Form, start: Pitch): Ladders {
  if (form === 'chromatic') return [semitones(start, 1), semitones(start, -1)]
  return [FORMS[form], FORMS[form === 'melodic' ? 'natural' : form]]
}

/** Every semitone from a pitch as it is easiest to read: with sharps (1) or flats (-1) where no letter has it as it is. */
const semitones = (from: Pitch, sign: 1 | -1): Ladder =>
  FORMS.chromatic.map(([, height], step) => {
    const alters = upTo(8).map((letters) => above(from, letters, height).alter)
    return [step && [0, sign].map((alter) => alters.indexOf(alter)).find((letters) => letters >= 0)!, height]
  })

/** A seventh chord as it is, or the triad of a scale. */
export function chordOf(form: Form): Ladders {
  const chord = FORMS[form].length === 4 ? FORMS[form] : [0, 2, 4].map((step) => FORMS[form][step]!)
  return [chord, chord]
}

function rung(root: Pitch, ladder: Ladder, step: number): Pitch {
  const [letters, semitones] = ladder[step % ladder.length]!
  const octave = Math.floor(step / ladder.length)
  return above(root, letters + 7 * octave, semitones + 12 * octave)
}
const upTo = (count: number) => Array.from({ length: Math.max(0, count) }, (_, i) => i)

interface Way {
  octaves: number
  figure: number[]
  /** Steps to the upper note of a double stop. */
  stop: number
  high: number
}

/** The figure on every step, and turned over on the way down. */
export function upAndDown(root: Pitch, [up, down]: Ladders, { octaves, figure, stop, high }: Way): Pitch[][] {
  const at = (ladder: Ladder, step: number) =>
    stop ? [rung(root, ladder, step), rung(root, ladder, step + stop)] : [rung(root, ladder, step)]
  const span = Math.max(...figure)
  let top = octaves * up.length
  // a wide figure needs more than one octave, though not a whole second one
  while (span > 3 && top < 2 * up.length && midiOf(rung(root, up, top + 1)) <= high) top++

  const steps = upTo(top - span + 1)
  const rising = steps.flatMap((step) => figure.map((more) => at(up, step + more)))
  const falling = steps
    .slice(0, -1)
    .reverse()
    .flatMap((step) => figure.map((less) => at(down, step + span - less)))
  return [...rising, ...falling, ...(span ? [at(down, 0)] : [])]
}

/** The same figure from one place after the other, up and down an octave. */
export function moving(root: Pitch, [ladder]: Ladders, figure: number[], by: 1 | 2): Pitch[][] {
  const places = semitones(root, -1).filter((_, semitone) => semitone % by === 0)
  const rising = upTo(places.length + 1)
  const notes = [...rising, ...rising.slice(0, -1).reverse()].flatMap((place) =>
    figure.map((step) => [rung(rung(root, places, place), ladder, step)]),
  )
  return [...notes, [root]]
}
