// Runs in a page, for the tests and measurements of the sounds.
import { TolvSoundFont } from '../../src/engine/sounds/instrument'
import { soundOutput } from '../../src/engine/sounds/output'
import { loadPreset, presetOf } from '../../src/engine/sounds/presets'
import { Sampler } from '../../src/engine/sounds/sampler'
import { centsOff, loudness } from './measure'

export { TolvSoundFont, presetOf, soundOutput }

const RATE = 48_000

/** Renders notes of a preset without a loudspeaker, one a slot, and answers their samples. */
export async function render(preset: string, pitches: number[], seconds: number, slot = seconds + 0.5) {
  const context = new OfflineAudioContext(1, Math.ceil(pitches.length * slot * RATE), RATE)
  await loadPreset(preset, context)
  const sampler = new Sampler({ context, input: context.destination })
  pitches.forEach((pitch, i) => sampler.play({ preset, pitch, seconds, volume: 1 }, i * slot))
  const samples = (await context.startRendering()).getChannelData(0)
  return pitches.map((_, i) => samples.subarray(i * slot * RATE, (i + 1) * slot * RATE))
}

/** What an ear would say of the notes: cents off, loudness, and the ms until they are heard. */
export async function listen(preset: string, pitches: number[]) {
  const notes = await render(preset, pitches, 1)
  return notes.map((note, i) => {
    const peak = note.reduce((most, x) => Math.max(most, Math.abs(x)), 0)
    return {
      pitch: pitches[i]!,
      cents: centsOff(note.subarray(0.1 * RATE, 0.95 * RATE), RATE, pitches[i]!),
      loudness: loudness(note.subarray(0, 0.3 * RATE), RATE),
      peak,
      starts: (1000 * note.findIndex((x) => Math.abs(x) > peak / 10)) / RATE,
    }
  })
}
