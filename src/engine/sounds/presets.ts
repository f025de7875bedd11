import type { InstrumentName } from '@/data/catalogue/instruments'
import { files } from '@/phone'
import table from './presets.json'

/** A recording and the notes it serves. Places in the file count samples at `RATE`. */
export interface Zone {
  low: number
  high: number
  /** Of the recording, in cents: middle C is 6000. */
  pitch: number
  start: number
  /** From here a long note goes on when it reaches the end. */
  loop?: number
  end: number
}

export interface Preset {
  zones: Zone[]
  /** Long notes die away. */
  fades?: boolean
  /** Seconds in which a note ends. */
  release?: number
}

export const RATE = 48_000

/** Instruments that sound like another. */
const SAME = { Euphonium: 'Trombone', FolkGuitar: 'ClassicalGuitar' } as const
const fileOf = (name: string) => (SAME as Record<string, string | undefined>)[name] ?? name

const PRESETS: Record<string, Preset | undefined> = table satisfies Record<
  Exclude<InstrumentName, keyof typeof SAME>,
  Preset
>

export const presetOf = (name: string) => PRESETS[fileOf(name)]

export const zoneFor = ({ zones }: Preset, note: number): Zone =>
  zones.findLast(({ low, high }) => low <= note && note <= high + 1) ?? zones[0]!

const loaded = new Map<string, AudioBuffer>()
const loading = new Map<string, Promise<void>>()

/** The recordings of a preset, once they are loaded. */
export const recordingOf = (name: string) => loaded.get(fileOf(name))

/** Loads the recordings of a preset, once for the document. After a failure the next call tries again. */
export function loadPreset(name: string, context: BaseAudioContext): Promise<void> {
  const file = fileOf(name)
  const before = loading.get(file)
  if (before) return before
  const load = async () => {
    const bytes = await files.readBytes(`_www/static/sounds/${file}.flac`)
    loaded.set(file, await context.decodeAudioData(bytes))
  }
  const promise = load()
  loading.set(file, promise)
  promise.catch(() => loading.delete(file))
  return promise
}
