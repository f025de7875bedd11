import { lastPart } from '@/data/paths'
import type { TrainRow } from './rows'
import { TAKES } from './schema'

/** By what is in them: `audio`, `frequency`, `score` or `eventChain`. */
type TakeFiles = Record<string, string>

/** What was recorded in one go, as its run keeps it. */
export interface Take {
  mode: 'EVALUATION' | 'RECORD_AUDIO'
  recordEndTime: string
  /** Of an evaluation, with what would have been possible. Older ones don't tell. */
  score?: { total: number; best: number }
  /** Paths on the phone that recorded it, of those files that aren't uploaded yet. */
  file?: TakeFiles
  /** Addresses. */
  netFile?: TakeFiles
}

/** The takes that a run keeps as text. */
export function takesOf(text: string | null): Take[] {
  try {
    const takes: unknown = JSON.parse(text!)
    return Array.isArray(takes) ? takes.filter(Boolean) : []
  } catch {
    return []
  }
}

/** By what a file is known, here and on the server. */
export const takeFileName = (place: string) => lastPart(place.split('?')[0]!)

const ENDINGS = ['mp3', 'f', 's', 'r', 'chain']

/** What this phone may hold of a run's takes, recorded here or fetched: files side by side, under the name of the sound. */
export function takeFilesOf(run: Pick<TrainRow, 'playAudio' | typeof TAKES>): string[] {
  const sounds = takesOf(run[TAKES]).map(({ file, netFile }) => netFile?.audio || file?.audio)
  const names = [run.playAudio, ...sounds].flatMap((sound) => (sound ? takeFileName(sound) : []))
  return [...new Set(names)].flatMap((name) =>
    ENDINGS.map((ending) => `_documents/${name.replace(/\.[^.]*$/, '')}.${ending}`),
  )
}
