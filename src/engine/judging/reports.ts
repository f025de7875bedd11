import type { Levels, NoteZone } from './neighbours'

/** What the score page is told while somebody plays. */
export type AnalyserEvent =
  /** The count-in was not heard, now or ever. */
  | { type: 'detect-no-input'; value: Record<string, never> }
  | { type: 'step-animation'; value: { stepNo: number; type: string } }
  | { type: 'noiseData'; value: Levels }
  | { type: 'soundName'; value: SoundName }
  | { type: 'followAnimation'; value: FollowAnimation }
  | { type: 'markOrientation'; value: 'left' | 'right' | 0 }

/** An awaited and a heard note, both as written. All 0 when the right note came. */
export interface SoundName {
  standardOctaveName: string | 0
  detectedOctaveName: string | 0
  standardMidi: number
  detectedMidi: number
  mistakeMemo?: string
  mistake: boolean
  showFlag: false
}
export interface FollowAnimation {
  type: 'characterGood' | 'characterMistake'
  pointInfo: NoteZone
  limitHeight: number
}
