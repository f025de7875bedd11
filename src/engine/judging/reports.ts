import type { Levels } from '../listening/followPitchDetect'
import type { NoteZone } from './neighbours'

/** What the score page is told while somebody plays. */
export type AnalyserEvent =
  /** The count-in was not heard, now or ever. */
  | { type: 'detect-no-input'; value: Record<string, never> }
  | { type: 'step-animation'; value: { stepNo: number; type: string } }
  | { type: 'noiseData'; value: Levels }
  | { type: 'soundName'; value: CurrentNote }
  | { type: 'followAnimation'; value: FollowAnimation }
  | { type: 'markOrientation'; value: 'left' | 'right' | 0 }

/** An awaited and a heard note, both as written. */
export interface CurrentNote {
  standardOctaveName: string | 0
  detectedOctaveName: string | 0
  standardMidi: number
  detectedMidi: number
  mistakeMemo?: string
  mistake: boolean
  /** Somebody wants to see how it is played. */
  showFlag: boolean
}
/** The right note came, or none is awaited. */
export const NO_NOTE: CurrentNote = {
  standardOctaveName: 0,
  detectedOctaveName: 0,
  standardMidi: 0,
  detectedMidi: 0,
  mistakeMemo: '',
  mistake: false,
  showFlag: false,
}
export interface FollowAnimation {
  type: 'characterGood' | 'characterMistake'
  pointInfo: NoteZone
  limitHeight: number
}
