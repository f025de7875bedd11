// Writes the samples and their table: npx tsx tools/sounds/render.ts [preset …]
// Needs fluidsynth, ffmpeg and the soundfont FluidR3 (Debian: fluidsynth, ffmpeg, fluid-soundfont-gm).
import { execFileSync } from 'node:child_process'
import { readFileSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { format, resolveConfig } from 'prettier'
import { RECIPES, type Recipe } from './instruments.ts'
import { centsOff } from './measure.ts'
import { type Recording, sustained } from './shape.ts'
import { playNotes, RATE } from './soundfont.ts'

const at = (path: string) => fileURLToPath(new URL(`../../${path}`, import.meta.url))
const TABLE = at('src/engine/sounds/presets.json')
const FILE_RATE = 32_000
/** Silence between two recordings, in samples. */
const GAP = 240

function render(name: string, { program, zones, shape = sustained, fades, release }: Recipe) {
  const keys = zones.split(' ').map((zone) => zone.split(':').map(Number) as [high: number, recorded: number])
  const sounds = playNotes(
    program,
    keys.map(([, recorded]) => recorded),
  )
  const recordings = sounds.map((sound, i) => shape(sound, RATE, keys[i]![1]))
  writeFlac(name, recordings)

  let start = 0
  return {
    fades,
    release,
    zones: recordings.map(({ samples, loop, end }, i) => {
      const [high, recorded] = keys[i]!
      const low = program === 'drums' ? recorded : i && keys[i - 1]![0] + 1
      const off = program === 'drums' || shape !== sustained && recorded > 90 ? 0 : centsOff(samples.subarray(loop ?? 0, end), RATE, recorded)
      const zone = { low, high, pitch: Math.round(100 * recorded + off), start, loop: loop && start + loop, end: start + end }
      start += samples.length + GAP
      return zone
    }),
  }
}

/** One file for all recordings of a preset. Unlike mp3, flac starts every one of them on its very sample, everywhere. */
function writeFlac(name: string, recordings: Recording[]) {
  const gap = new Float32Array(GAP)
  const sound = Buffer.concat(recordings.flatMap(({ samples }) => [bytes(Float32Array.from(samples)), bytes(gap)]))
  const raw = (format: string, rate: number) => ['-f', format, '-ar', String(rate), '-ac', '1']
  const run = (options: string[], input: Buffer) =>
    execFileSync('ffmpeg', ['-v', 'error', '-y', ...options], { input, maxBuffer: 2 ** 30 })

  const resampled = run([...raw('f32le', RATE), '-i', '-', ...raw('f32le', FILE_RATE), '-'], sound)
  const samples = new Float32Array(resampled.buffer, resampled.byteOffset, resampled.length / 4)
  // 13 bits are more than a phone's speaker shows, and a third smaller
  const rounded = Int16Array.from(samples, (x) => 8 * Math.max(-4095, Math.min(4095, Math.round(4096 * x))))
  const file = at(`public/static/sounds/${name}.flac`)
  run([...raw('s16le', FILE_RATE), '-i', '-', '-compression_level', '12', '-bitexact', file], bytes(rounded))
}

const bytes = (samples: Float32Array | Int16Array) =>
  Buffer.from(samples.buffer, samples.byteOffset, samples.byteLength)

const chosen = process.argv.length > 2 ? process.argv.slice(2) : Object.keys(RECIPES)
const table = chosen.length < Object.keys(RECIPES).length ? JSON.parse(readFileSync(TABLE, 'utf8')) : {}
for (const name of chosen) table[name] = render(name, RECIPES[name]!)
writeFileSync(TABLE, await format(rows(table), { ...(await resolveConfig(TABLE)), parser: 'json' }))

/** One line a zone. */
function rows(table: Record<string, ReturnType<typeof render>>) {
  return JSON.stringify(table).replace(/([{[])"?/g, (text) => text)
}
