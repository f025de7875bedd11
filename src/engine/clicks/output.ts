import { soundOutput } from '../sounds/output'
import { loadPreset } from '../sounds/presets'
import { CLICK, CLICK_LENGTH } from '../sounds/requests'
import { Sampler } from '../sounds/sampler'

/** Times in seconds of the audio clock. */
export interface ClickOutput {
  now(): number
  /** Resolves once clicks can be heard. */
  start(): Promise<unknown>
  click(pitch: number, at: number): void
  /** Silences what sounds and drops what is queued. */
  stop(): void
}

const VOLUME = 10

export function clickOutput(): ClickOutput {
  let sampler: Sampler | undefined
  const load = async () => loadPreset(CLICK, soundOutput().context)
  // ahead of the first tap; `start` reports what fails
  load().catch(() => {})
  return {
    now: () => soundOutput().clock.now,
    start: () => Promise.all([soundOutput().clock.start(), load()]),
    click(pitch, at) {
      sampler ??= new Sampler(soundOutput())
      sampler.play({ preset: CLICK, pitch, seconds: CLICK_LENGTH, volume: VOLUME }, at)
    },
    stop: () => sampler?.stop(),
  }
}
