// Runs inside a page, for the tests and the bench: `playSounds` in playSounds.ts brings it there.
import { pitchOf } from '../../src/engine/judging/pitch'
import { TolvSoundFont } from '../../src/engine/sounds/tolvSoundFont'
import type { SoundRequest } from '../../src/engine/sounds/contract'
import { softLimit, soundOutput } from '../../src/engine/sounds/output'
import { loadPreset, presetOf } from '../../src/engine/sounds/presets'
import { BREATH, CLICK, notesFor, WOOD } from '../../src/engine/sounds/requests'
import { Sampler } from '../../src/engine/sounds/sampler'
import { TakeAudio } from '../../src/engine/sounds/takeAudio'
import { hearAll } from '../../src/phone/plugins/soundEngine/ear'
import { centsOff, loudness } from './measure'

export { TolvSoundFont }

const RATE = 48_000

/** What an ear would say of every zone of a preset, each played a little below its recording. */
export async function listen(preset: string, seconds: number) {
  const pitches = presetOf(preset)!.zones.map(({ low, pitch }) => Math.max(low, Math.round(pitch / 100) - 3))
  const slot = seconds + 0.5
  const context = new OfflineAudioContext(1, pitches.length * slot * RATE, RATE)
  await loadPreset(preset, context)
  const sampler = new Sampler({ context, input: context.destination })
  pitches.forEach((pitch, i) => sampler.play({ preset, pitch, seconds, volume: 1 }, i * slot))
  const sound = (await context.startRendering()).getChannelData(0)

  return pitches.map((pitch, i) => {
    const note = sound.subarray(i * slot * RATE, (i * slot + seconds) * RATE)
    const peak = note.reduce((most, x) => Math.max(most, Math.abs(x)), 0)
    return {
      pitch,
      cents: centsOff(note.subarray(0.05 * RATE, 1.6 * RATE), RATE, pitch),
      loudness: loudness(note.subarray(0, 0.3 * RATE), RATE),
      startsAfter: (1000 * note.findIndex((x) => Math.abs(x) > peak / 10)) / RATE,
      /** The biggest step from one sample to the next once the note repeats itself, against the steps before. */
      roughness: biggestStep(note.subarray(1.1 * RATE)) / biggestStep(note.subarray(0.05 * RATE, 1.1 * RATE)),
    }
  })
}

const biggestStep = (sound: Float32Array) =>
  sound.reduce((most, x, i) => Math.max(most, i ? Math.abs(x - sound[i - 1]!) : 0), 0)

/** What leaves the loudspeaker when all that is asked for sounds at once. */
export async function rendered(instrument: string, requests: SoundRequest[], lowest?: number): Promise<Float32Array> {
  const context = new OfflineAudioContext(1, RATE, RATE)
  await Promise.all([CLICK, WOOD, BREATH, instrument].map((preset) => loadPreset(preset, context)))
  const speaker = new BiquadFilterNode(context, { type: 'highpass', frequency: lowest, Q: -3 })
  speaker.connect(context.destination)
  const sampler = new Sampler({ context, input: softLimit(context, lowest ? speaker : context.destination) })
  for (const note of notesFor(instrument, requests)) sampler.play(note, 0)
  return (await context.startRendering()).getChannelData(0)
}

/** How loud the loudest tenth of a second is, in dB, and the highest sample. `lowest`: what the loudspeaker can play, in Hz. */
export async function levelOf(instrument: string, requests: SoundRequest[], lowest?: number) {
  const sound = await rendered(instrument, requests, lowest)
  const peak = sound.reduce((most, x) => Math.max(most, Math.abs(x)), 0)
  const tenths = Array.from({ length: 5 }, (_, i) => sound.subarray(i * 0.1 * RATE, (i + 1) * 0.1 * RATE))
  return { loudness: Math.max(...tenths.map((tenth) => loudness(tenth, RATE))), peak }
}

/** What an ear takes the strong and the weak click for, in each of the frames in which they ring. */
export async function clickPitches(): Promise<number[][]> {
  const clicks = (['metro--len1di', 'metro--len1da'] as const).map((note) => ({ note, gain: 1, countsIn: true }))
  const sounds = await Promise.all(clicks.map((click) => rendered('Horn', [click])))
  return sounds.map((sound) =>
    hearAll(sound)
      .slice(1, 4)
      .map(({ frequency }) => pitchOf(frequency)),
  )
}

/** Seconds of a second in which a take sounds that is played from 0.2 s on for 0.3 s. */
export async function reviewTake(path: string): Promise<number> {
  const context = new OfflineAudioContext(1, RATE, RATE)
  const take = new TakeAudio(context)
  take.stop()
  await take.load(path)
  take.play(0.2, 0.3)
  const sound = (await context.startRendering()).getChannelData(0)
  return (sound.findLastIndex((x) => Math.abs(x) > 0.001) + 1) / RATE
}

/** A player whose sounds are there, as far as they can be had. */
export async function playerOf(instrument: string): Promise<TolvSoundFont> {
  const player = new TolvSoundFont()
  await player.instrument(instrument)
  await ready(instrument)
  await player.getMinAcTimeOffset()
  return player
}

export const ready = (...presets: string[]) =>
  Promise.allSettled([CLICK, WOOD, ...presets].map((preset) => loadPreset(preset, soundOutput().context)))

/** The highest level that the document's sounds reach in the next while, half a second at most. */
export async function peakFor(ms: number): Promise<number> {
  const { context, input } = soundOutput()
  const analyser = new AnalyserNode(context, { fftSize: 32_768 })
  input.connect(analyser)
  await new Promise((resolve) => setTimeout(resolve, ms))
  const sound = new Float32Array(analyser.fftSize)
  analyser.getFloatTimeDomainData(sound)
  input.disconnect(analyser)
  return sound.reduce((most, x) => Math.max(most, Math.abs(x)), 0)
}

/**
 * Plays clicks 25 ms apart, handed over a second ahead like those of a score, while the page is blocked for 300 of every
 * 700 ms. Answers how late each was, in ms.
 */
export async function clicksUnderLoad(count: number): Promise<number[]> {
  const every = 0.025
  const { context, input } = soundOutput()
  const player = await playerOf('initTone')
  const heard = await onsets(context, input)

  const start = player.getRealAcTime() + 0.1
  let next = 0
  const handOver = setInterval(() => {
    const now = player.getRealAcTime()
    for (; next < count && start + next * every < now + 1; next++) {
      const at = start + next * every
      player.schedule(at - now, [{ note: 'metro--len1di', gain: 1, countsIn: true }], at)
    }
  }, 10)
  const load = setInterval(() => {
    for (const until = performance.now() + 300; performance.now() < until;);
  }, 700)
  await new Promise((resolve) => setTimeout(resolve, (count * every + 1) * 1000))
  clearInterval(handOver)
  clearInterval(load)
  return heard.map((time, i) => 1000 * (time - start - i * every))
}

/** The times of the audio clock at which a silence ends, as they come. */
async function onsets(context: AudioContext, sound: AudioNode): Promise<number[]> {
  // under load `currentFrame` falls behind for a moment
  const script = `registerProcessor('onsets', class extends AudioWorkletProcessor {
    frame = 0
    quiet = 0
    process([[sound]]) {
      this.frame = Math.max(this.frame + 128, currentFrame)
      sound?.forEach((x, i) => {
        if (Math.abs(x) > 0.1 && this.quiet > sampleRate / 200) this.port.postMessage((this.frame + i) / sampleRate)
        this.quiet = Math.abs(x) > 0.1 ? 0 : this.quiet + 1
      })
      return true
    }
  })`
  const address = URL.createObjectURL(new Blob([script], { type: 'text/javascript' }))
  await context.audioWorklet.addModule(address)
  URL.revokeObjectURL(address)
  const node = new AudioWorkletNode(context, 'onsets')
  const times: number[] = []
  node.port.onmessage = ({ data }) => times.push(data)
  sound.connect(node).connect(context.destination)
  return times
}
