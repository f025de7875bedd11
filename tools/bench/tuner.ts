import type { Browser } from '@playwright/test'
import { YIN } from 'pitchfinder'
import { PitchDetector } from 'pitchy'
import { createEar, HOP, LOOK_BACK, SAMPLE_RATE } from '../../src/phone/plugins/soundEngine/ear.ts'
import { inRoom, INSTRUMENTS, type Instrument, RANGES, recorded, SILENCE, steadied } from '../sounds/notes.ts'
import { readingsOf } from '../sounds/readings.ts'

/** Semitones from one note to the next. */
const STEP = 12
/** Seconds after which a note stands, whoever hears it. */
const SETTLED = SILENCE + 0.25

/** Makes somebody who hears a sound block by block, and answers Hz; 0 for none. */
type MakeEar = () => (block: Float32Array) => number

const EARS: Record<string, MakeEar> = {
  Vexa陪练: () => {
    const hear = createEar()
    return (block) => hear(block).frequency
  },
  pitchy: () => {
    const detector = PitchDetector.forFloat32Array(LOOK_BACK)
    return lookingBack((samples) => detector.findPitch(samples, SAMPLE_RATE)[0])
  },
  pitchfinder: () => {
    const find = YIN({ sampleRate: SAMPLE_RATE })
    return lookingBack((samples) => find(samples) ?? 0)
  },
}

/** Libraries remember nothing; they get as much of the sound as our own ear. */
function lookingBack(find: (samples: Float32Array) => number) {
  const recent = new Float32Array(LOOK_BACK)
  return (block: Float32Array) => {
    recent.copyWithin(0, block.length)
    recent.set(block, LOOK_BACK - block.length)
    return find(recent)
  }
}

/** How far from the note each block is heard once it stands, in cents. */
function centsOff(makeEar: MakeEar, sound: Float32Array, note: number): number[] {
  const hear = makeEar()
  const off: number[] = []
  for (let end = HOP; end <= sound.length; end += HOP) {
    const frequency = hear(sound.subarray(end - HOP, end))
    if (end > SETTLED * SAMPLE_RATE) off.push(100 * (69 + 12 * Math.log2(frequency / 440) - note))
  }
  return off
}

/** What a pupil reads off: every instrument from its lowest note to its highest. */
export async function benchTuner(chrome: Browser, origin: string) {
  const page = await chrome.newPage()
  await page.goto(`${origin}/static/sounds/LICENSE.txt`)
  const columns = Object.keys(EARS).map((name) => name.padStart(20))
  console.log(
    `\n${'The tuner: cents off at most, wrong notes'.padEnd(40)}${columns.join('')}${'first reading'.padStart(16)}`,
  )
  for (const instrument of INSTRUMENTS) {
    const notes = notesOf(instrument)
    const takes = await recorded(page, instrument, notes)
    const figures = Object.values(EARS).map((makeEar) => {
      const hear = (sound: Float32Array, i: number) => centsOff(makeEar, inRoom(sound), notes[i]!)
      const steady = takes.flatMap((take, i) => hear(steadied(take, notes[i]!), i))
      const heard = [...steady, ...takes.flatMap(hear)]
      const off = Math.max(0, ...steady.filter(isThatNote).map(Math.abs))
      const wrong = 1 - heard.filter(isThatNote).length / heard.length
      return `${wrong < 1 ? off.toFixed(1) : '-'} ${(100 * wrong).toFixed().padStart(5)} %`.padStart(20)
    })
    const firsts = takes.map((take) => readingsOf(inRoom(take))[0]!.time - SILENCE)
    console.log(`${instrument.padEnd(40)}${figures.join('')}${`${Math.round(1000 * median(firsts))} ms`.padStart(16)}`)
  }
  await page.close()
}

function notesOf(instrument: Instrument): number[] {
  const [lowest, highest] = RANGES[instrument]
  const notes = []
  for (let note: number = lowest; note < highest; note += STEP) notes.push(note)
  return [...notes, highest]
}

const isThatNote = (cents: number) => Math.abs(cents) < 50
const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!
