import type { NoteInfo } from '@/data/score'

export interface ClickRequest {
  note: 'metro--len1di' | 'metro--len1da'
  gain: number
  countsIn?: boolean
}

/** What the playback engine asks of the sounds: two clicks, and notes of the loaded instrument. */
export type SoundRequest =
  ClickRequest | { note: number; duration: number; gain: number; custom?: NoteInfo['custom']; realValue?: number }

/** The instrument sound player as the scheduler, the playback engine and the score player see it. Times in seconds. */
export interface InstrumentPlayer {
  /** Loads an instrument by its English name. */
  instrument(name: string): Promise<unknown>
  /** Wall clock. */
  getCurrentTime(): number
  /** The audio clock's time now, as the clock probe found it. */
  getRealAcTime(): number
  /** How long a sound takes from the audio clock to the ear: a headset without a cord adds much. */
  getOutputDelay(): number
  /** Queues sounds at an absolute time of the audio clock. */
  schedule(delay: number, sounds: SoundRequest[], audioTime: number): void
  play(): Promise<void>
  /** Wakes the audio clock and measures it against the wall clock; takes half a second. */
  getMinAcTimeOffset(): Promise<{ code: '0000' | '0001'; info: string }>
  /** The same as `getRealAcTime`, waking the audio clock first. */
  getRealAcTimeAndStartAC(): Promise<number>
  /** Decodes a recorded take, for its review. */
  loadAudio(path: string): Promise<void>
  /** Drops what is queued and sounding. */
  stop(): void
}
