import type { PlayPattern } from '@/engine/judging/osmdAnalyser'
import type { FollowState } from '@/engine/playback/myPlaybackEngine'
import type { PlaybackState } from '@/engine/playback/playbackEngine'

export type HandMode = 'left' | 'right' | 'all'
export type VoiceChoice = 'melody' | 'accompany' | 'all' | 'none'

/** What the menus show of the page. */
export interface BottomControl {
  mode: PlayPattern
  /** Of the score player; in note-by-note mode whether it follows. */
  state: PlaybackState | FollowState
  /** Of the run: its mode can be changed at "STOP" alone. */
  modeState: 'STOP' | 'PLAYING' | 'PAUSE'
  /** The count-in is running. */
  countDown: boolean
  metro: { bpm: number; back: boolean }
  accompany: boolean
  handMode: HandMode
  showHand: boolean
  songWord: boolean
  /** `null` when the score does not tell melody and accompaniment apart. */
  customMelodyAndAccompany: VoiceChoice | null
}

/** Nothing picked, the first bar picked, both picked. */
export interface ChooseRangeInfo {
  bottonStuds: 'select-0' | 'select-1' | 'select-2'
}

/** Of the room and of the instrument, in dB. */
export interface Snr {
  noiseTh: number | string
  avgSignalVol: number | string
}

/** Somebody else plays the piece. */
export interface DemoMedia {
  real_person_image_list?: string[]
  real_person_audio?: string
  real_person_video?: string
}

export type HeaderEvent =
  | { event: 'set-music-mode'; value: PlayPattern }
  | { event: 'handMode'; value: HandMode }
  | { event: 'songWord' | 'accompany' | 'showHand' | 'rhythm'; value: boolean }
  | { event: 'customMelodyAndAccompany'; value: VoiceChoice }
  | { event: 'set-metro'; value: BottomControl['metro'] }
  | { event: 'back'; value: 'back' }

export type BottomEvent =
  | { event: 'play' | 'playLeft' | 'playRight' | 'pause' | 'start-record-audio' | 'start-record-screen'; value: '' }
  | { event: 'chooseRangeInfo'; value: 'ok' | 'cancel' }
  | { event: 'reset' | 'toggle-hint' | 'playModelTone' }

/** What a tap on a menu asks of the page. */
export type ControlEvent = HeaderEvent | BottomEvent
