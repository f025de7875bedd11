// Writes the samples and their table: npx tsx tools/sounds/render.ts [preset …]
// Needs fluidsynth, ffmpeg and the soundfont FluidR3 (Debian: fluidsynth, ffmpeg, fluid-soundfont-gm).
import type { Preset } from '../../src/engine/sounds/presets.ts'
import { GAP, writeFlac, writeTable } from './files.ts'
import { RECIPES, type Recipe } from './instruments.ts'
import { centsOff } from './measure.ts'
import { SHAPES } from './shape.ts'
import { playNotes, RATE } from './soundfont.ts'

/** 13 bits are more than a phone's speaker shows, and a third smaller than 16. */
const QUALITY = { rate: 32_000, bits: 13 }

function render(name: string, { program, zones, shape = 'sustained', fades, release }: Recipe): Preset {
  const keys = zones.split(' ').map((zone) => {
    const [high, note] = zone.split(':').map(Number)
    return { high: high!, note: note! }
  })
  const sounds = playNotes(
    program,
    keys.map(({ note }) => note),
  )
  const recordings = sounds.map((sound, i) => SHAPES[shape](sound, RATE, keys[i]!.note))
  writeFlac(
    name,
    recordings.map(({ samples }) => samples),
    QUALITY,
  )

  let start = 0
  let low = program === 'drums' ? keys[0]!.note : 0
  const table = recordings.map(({ samples, loop, end }, i) => {
    const { high, note } = keys[i]!
    // the soundfont is up to 20 cents out of tune
    const off = shape === 'hit' ? 0 : centsOff(samples.subarray(0.05 * RATE, end), RATE, note)
    const pitch = Math.round(100 * note + off)
    const zone = { low, high, pitch, start, loop: loop && start + loop, end: start + end }
    start += samples.length + GAP
    low = high + 1
    return zone
  })
  return { fades, release, zones: table }
}

const chosen = process.argv.slice(2)
const names = chosen.length ? chosen : Object.keys(RECIPES)
await writeTable(Object.fromEntries(names.map((name) => [name, render(name, RECIPES[name]!)])))
