/*
 * Lists the hands and the voices a user can choose between, each value with its label and picture.
 * Typing the values by `HandMode` and `VoiceChoice` rejects an unknown one, but a missing one goes
 * unnoticed.
 */
import type { HandMode, VoiceChoice } from './events'

interface Choice<T> {
  value: T
  label: string
  /** Of the menus' pictures. */
  picture: string
}

export const HANDS: Choice<HandMode>[] = [
  { value: 'left', label: '左手', picture: 'handMode_left' },
  { value: 'all', label: '双手', picture: 'handMode_all' },
  { value: 'right', label: '右手', picture: 'handMode_right' },
]
export const VOICES: Choice<VoiceChoice>[] = [
  { value: 'melody', label: '旋律', picture: 'demo_mode_melody' },
  { value: 'accompany', label: '伴奏', picture: 'demo_mode_accompany' },
  { value: 'all', label: '全部', picture: 'demo_mode_all' },
  { value: 'none', label: '无伴音', picture: 'demo_mode' },
]
