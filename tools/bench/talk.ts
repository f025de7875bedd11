// npx tsx tools/bench/talk.ts <recordings of talk>: what the judge takes each for, over songs for all instruments.
import { execFileSync } from 'node:child_process'
import { basename } from 'node:path'
import { playerOf } from '../../src/engine/judging/fakes.ts'
import { judgeTake } from '../../src/engine/judging/madeTake.ts'
import { playingIn } from '../../src/engine/judging/said/playing.ts'
import { takeScore } from '../../src/engine/judging/takeScore.ts'
import { type DetectFrame, frameFrom } from '../../src/engine/listening/frame.ts'
import { fakePhone } from '../../src/phone/fake.ts'
import { hearAll, SAMPLE_RATE } from '../../src/phone/plugins/soundEngine/ear.ts'
import { frameFile } from '../../src/phone/plugins/soundEngine/frames.ts'
import { Chance } from './marks/chance.ts'
import { PROGRAMS } from './marks/orchestra.ts'
import { songFor } from './marks/songs.ts'

const SECONDS = 20
const TOLERANCE = 0.4

function soundOf(path: string): Float32Array {
  const format = ['-f', 'f32le', '-ac', '1', '-ar', String(SAMPLE_RATE)]
  const bytes = execFileSync('ffmpeg', ['-v', 'error', '-i', path, ...format, '-'], { maxBuffer: 2 ** 30 })
  return new Float32Array(Uint8Array.from(bytes).buffer)
}

for (const path of process.argv.slice(2)) {
  const sound = soundOf(path)
  const taken = { nobody: 0, unsure: 0, played: 0 }
  for (const [no, instrument] of Object.keys(PROGRAMS).entries()) {
    fakePhone()
    const player = await playerOf(songFor(instrument, new Chance(no)), { instrument, bpm: 90 })
    const score = takeScore(player, { start: 0 })
    const from = Math.max(0, sound.length / SAMPLE_RATE - SECONDS) * new Chance(no).next()
    const said = sound.subarray(from * SAMPLE_RATE, (from + SECONDS) * SAMPLE_RATE)
    const { log } = JSON.parse(frameFile(hearAll(said))) as { log: DetectFrame[] }
    const frames = log.map(frameFrom)
    taken[playingIn(frames, judgeTake(score, frames, TOLERANCE).trainScoreInfo.stepQueue)]++
  }
  console.log(basename(path).padEnd(40), taken)
}
