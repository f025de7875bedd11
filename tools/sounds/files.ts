import { execFileSync } from 'node:child_process'
import { readFileSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { format, resolveConfig } from 'prettier'
import type { Preset } from '../../src/engine/sounds/presets.ts'
import { RATE } from './soundfont.ts'

const at = (path: string) => fileURLToPath(new URL(`../../${path}`, import.meta.url))
const TABLE = at('src/engine/sounds/presets.json')
/** Silence after every recording, in samples. */
export const GAP = 240

/** One file for all recordings of a preset. Unlike mp3, flac begins on its very first sample in every browser. */
export function writeFlac(name: string, recordings: Float64Array[], { rate, bits }: { rate: number; bits: number }) {
  const gap = new Float32Array(GAP)
  const sound = Buffer.concat(recordings.flatMap((samples) => [bytes(Float32Array.from(samples)), bytes(gap)]))
  const raw = (format: string, rate: number) => ['-f', format, '-ar', String(rate), '-ac', '1']
  const run = (options: string[], input: Buffer) =>
    execFileSync('ffmpeg', ['-v', 'error', '-y', ...options], { input, maxBuffer: 2 ** 30 })

  const resampled = run([...raw('f32le', RATE), '-i', '-', ...raw('f32le', rate), '-'], sound)
  const samples = new Float32Array(resampled.buffer, resampled.byteOffset, resampled.length / 4)
  const [top, unit] = [2 ** (bits - 1), 2 ** (16 - bits)]
  const rounded = Int16Array.from(samples, (x) => unit * Math.max(1 - top, Math.min(top - 1, Math.round(top * x))))
  const file = at(`public/static/sounds/${name}.flac`)
  run([...raw('s16le', rate), '-i', '-', '-compression_level', '12', '-bitexact', file], bytes(rounded))
}

const bytes = (samples: Float32Array | Int16Array) =>
  Buffer.from(samples.buffer, samples.byteOffset, samples.byteLength)

/** Puts presets into the app's table, beside those that are there. */
export async function writeTable(presets: Record<string, Preset>) {
  const table = { ...JSON.parse(readFileSync(TABLE, 'utf8')), ...presets }
  writeFileSync(TABLE, await format(JSON.stringify(table), { ...(await resolveConfig(TABLE)), parser: 'json' }))
}
