import { soundOutput } from '@/engine/sounds/output'
import { loadPreset } from '@/engine/sounds/presets'
import { CLICK } from '@/engine/sounds/requests'
import { Sampler } from '@/engine/sounds/sampler'
import { arriving } from '@/phone/arriving'
import { midiOf } from '../shared/music'
import type { ToneNote } from '../shared/records'

const PIANO = 'Piano'
const CLICK_NAME = 'METRO--'
/** Nobody waits longer for a sound without a word. */
const ENOUGH = 10_000

/** What sounds for a note: a key of the piano or a click. A name that is neither stays silent. */
export function soundOf({ tone, pitch, sharp }: Pick<ToneNote, 'tone' | 'pitch' | 'sharp'>) {
  // over the 200 ms that an ear sums up, the click is as loud as the piano
  if (tone.includes(CLICK_NAME)) return { preset: CLICK, pitch: tone === 'METRO--di' ? 72 : 79, volume: 1 }
  if (!/^[A-G]$/.test(tone)) return undefined
  return { preset: PIANO, pitch: midiOf({ tone, pitch: parseInt(String(pitch)), sharp }), volume: 0.5 }
}

/** Plays notes at times of the audio clock, in seconds. Whoever plays silences everybody else first. */
export class TheoryAudioPlayer {
  private sampler?: Sampler

  /** Loads the sounds, so that the first tap finds them. Rejects when they can't be had; the next call tries again. */
  async prepare(presets = [PIANO, CLICK]) {
    const { context } = soundOutput()
    await Promise.all(presets.map((preset) => loadPreset(preset, context)))
  }

  /** Resolves when these notes can be heard. Call it from the tap: else a phone allows no sound. */
  async ready(notes: ToneNote[]) {
    const presets = new Set(notes.flatMap((note) => soundOf(note)?.preset ?? []))
    await Promise.all([soundOutput().clock.start(), arriving(this.prepare([...presets]), ENOUGH)])
  }

  getCurrentTime = () => soundOutput().context.currentTime

  play(at: number, note: ToneNote, seconds: number) {
    const sound = soundOf(note)
    this.sampler ??= new Sampler(soundOutput())
    if (sound) this.sampler.play({ ...sound, seconds }, at)
  }

  stop() {
    this.sampler?.stop()
  }
}

/** The one player of the app. */
export const audioPlayer = new TheoryAudioPlayer()
