import { execFileSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

export const FONT = process.env.SOUNDFONT ?? '/usr/share/sounds/sf2/FluidR3_GM.sf2'
export const RATE = 48_000
const SECONDS = 4
const DRUM_CHANNEL = 9

/** Plays notes one by one, each for four seconds; `program` counts from 0, 'drums' is the drum kit. */
export function playNotes(program: number | 'drums', notes: number[], font = FONT): Float64Array[] {
  const folder = mkdtempSync(join(tmpdir(), 'sounds-'))
  const [score, sound] = [join(folder, 'notes.mid'), join(folder, 'notes.raw')]
  try {
    writeFileSync(score, midiFile(program, notes))
    const format = ['-r', String(RATE), '-T', 'raw', '-O', 'float', '-E', 'little', '-F', sound]
    execFileSync('fluidsynth', ['-niq', '-R', '0', '-C', '0', '-g', '1', ...format, font, score])
    const bytes = readFileSync(sound)
    const samples = new Float32Array(bytes.buffer, bytes.byteOffset, bytes.byteLength / 4)
    // the left channel alone: both together would cancel parts of a wide recording
    return notes.map((_, i) => {
      const start = (i + 1) * SECONDS * RATE
      return Float64Array.from({ length: SECONDS * RATE }, (_, at) => samples[2 * (start + at)] ?? 0)
    })
  } finally {
    rmSync(folder, { recursive: true })
  }
}

/** One tick is a millisecond. */
function midiFile(program: number | 'drums', notes: number[]): Buffer {
  const channel = program === 'drums' ? DRUM_CHANNEL : 0
  const events = program === 'drums' ? [] : [0, 0xc0, program]
  let wait = SECONDS * 1000
  for (const note of notes) {
    events.push(...duration(wait), 0x90 + channel, note, 100)
    events.push(...duration(SECONDS * 1000 - 100), 0x80 + channel, note, 0)
    wait = 100
  }
  events.push(...duration(SECONDS * 1000), 0xff, 0x2f, 0)
  const head = Buffer.from('MThd\0\0\0\x06\0\0\0\x01\x01\xf4MTrk\0\0\0\0', 'latin1')
  head.writeUInt32BE(events.length, head.length - 4)
  return Buffer.concat([head, Buffer.from(events)])
}

const duration = (ticks: number) => [0x80 | (ticks >> 7), ticks & 0x7f]
