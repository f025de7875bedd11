import type { ToneNote } from '../../shared/records'

/** A beat takes a second. */
export const PLAY_INFO = { up: 2, down: 4, bpm: 60, preCount: 4 }
const CLICK: ToneNote = { tone: 'METRO--di', sharp: '', pitch: 5, duration: '4' }

export const withCountIn = (notes: ToneNote[]) => [CLICK, CLICK, CLICK, CLICK, ...notes]
