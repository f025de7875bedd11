// Writes the samples and their table: npx tsx tools/sounds/render.ts [preset …]
// Needs fluidsynth, ffmpeg and the soundfont FluidR3 (Debian: fluidsynth, ffmpeg, fluid-soundfont-gm).
import { execFileSync } from 'node:child_process'
import { readFileSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { format, resolveConfig } from 'prettier'
import type { Preset } from '../../src/engine/sounds/presets.ts'
import { RECIPES, type Recipe } from './instruments.ts'
import { centsOff } from './measure.ts'
import { type Recording, SHAPES } from './shape.ts'
import { playNotes, RATE } from './soundfont.ts'

const at = (path: string) => fileURLToPath(new URL(`../../${path}`, import.meta.url))
const TABLE = at('src/engine/sounds/presets.json')
const FILE_RATE = 32_000
/** Silence after every recording, in samples. */
const GAP = 240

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
  writeFlac(name, recordings)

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

/** One file for all recordings of a preset. Unlike mp3, flac begins on its very first sample in every browser. */
function writeFlac(name: string, recordings: Recording[]) {
  const gap = new Float32Array(GAP)
  const sound = Buffer.concat(recordings.flatMap(({ samples }) => [bytes(Float32Array.from(samples)), bytes(gap)]))
  const raw = (format: string, rate: number) => ['-f', format, '-ar', String(rate), '-ac', '1']
  const run = (options: string[], input: Buffer) =>
    execFileSync('ffmpeg', ['-v', 'error', '-y', ...options], { input, maxBuffer: 2 ** 30 })

  const resampled = run([...raw('f32le', RATE), '-i', '-', ...raw('f32le', FILE_RATE), '-'], sound)
  const samples = new Float32Array(resampled.buffer, resampled.byteOffset, resampled.length / 4)
  // 13 bits are more than a phone's speaker shows, and a third smaller than 16
  const rounded = Int16Array.from(samples, (x) => 8 * Math.max(-4095, Math.min(4095, Math.round(4096 * x))))
  const file = at(`public/static/sounds/${name}.flac`)
  run([...raw('s16le', FILE_RATE), '-i', '-', '-compression_level', '12', '-bitexact', file], bytes(rounded))
}

const bytes = (samples: Float32Array | Int16Array) =>
  Buffer.from(samples.buffer, samples.byteOffset, samples.byteLength)

const chosen = process.argv.slice(2)
const table: Record<string, Preset> = chosen.length ? JSON.parse(readFileSync(TABLE, 'utf8')) : {}
for (const name of chosen.length ? chosen : Object.keys(RECIPES)) table[name] = render(name, RECIPES[name]!)
writeFileSync(TABLE, await format(JSON.stringify(table), { ...(await resolveConfig(TABLE)), parser: 'json' }))
