/*
 * Works out the row of round buttons for the state the page is in. Each button carries the event
 * that a tap sends, so whoever draws the row needs no rules of its own.
 */
import type { BottomControl, BottomEvent } from '../events'

export interface RoundButton {
  name: string
  picture: string
  /** Says that its mode lasts. */
  on?: boolean
  tap: BottomEvent
}

const RESET: RoundButton = { name: '重新开始', picture: 'back_set', tap: { event: 'reset' } }
const RECORD: RoundButton = { name: '录音', picture: 'audio_record', tap: { event: 'start-record-audio', value: '' } }
const RECORDING: RoundButton = { ...RECORD, picture: 'audio_record_c', on: true }
const FILM: RoundButton = { name: '录屏', picture: 'start_record', tap: { event: 'start-record-screen', value: '' } }
const PLAY = { left: 'playLeft', right: 'playRight', all: 'play' } as const
const STOP: RoundButton = { name: '停止', picture: 'stop', tap: { event: 'pause', value: '' } }

/** From left to right. */
export function buttonsFor({ mode, state, modeState, handMode }: BottomControl): RoundButton[] {
  if (mode === 'SELECT_RANGE') return []
  // Paused and no longer PLAYING, PRACTICE gives 重新开始, 录音, 录屏, 开始; EVALUATION lacks the first.
  const canReset = modeState === 'PAUSE' && ['SINGMODE', 'FOLLOW', 'PRACTICE'].includes(mode)
  // The hand picks the event: `left` sends `playLeft`, `all` sends `play`.
  const play: RoundButton = { name: '开始', picture: 'play', tap: { event: PLAY[handMode], value: '' } }
  const run = state === 'PLAYING' ? [STOP] : [mode === 'RECORD_AUDIO' ? RECORDING : RECORD, FILM, play]
  return canReset ? [RESET, ...run] : run
}
