import { storage, type PracticeSettings } from '@/phone'

export type Settings = Required<PracticeSettings>

const USUAL: Settings = {
  rank: '10',
  frequency: '440HZ',
  cursorMoveType: 'jump',
  isCloseRepeat: false,
  isScreenProjectionMode: false,
}
export const LEVELS: [code: string, name: string][] = [
  ['10', '可爱级'],
  ['20', '专业级'],
  ['30', '天才级'],
]
/** Earlier versions stored a level by its name, and levels that are gone. */
const levelOf = (stored = '') => LEVELS.find((level) => level.includes(stored))?.[0] ?? USUAL.rank

export const writeSettings = (settings: PracticeSettings) => storage.set('MUSIC_SCORE_TEST_PARAMS', settings)

/** They have to stand before a score opens. */
export function prepareSettings() {
  const stored = storage.get('MUSIC_SCORE_TEST_PARAMS') ?? USUAL
  // older versions kept one record for all: whoever is signed in takes it along, so that nobody else is judged by it
  storage.remove('MUSIC_SCORE_TEST_PARAMS')
  writeSettings({ ...stored, rank: levelOf(stored.rank) })
}

export function readSettings(): Settings {
  const stored = storage.get('MUSIC_SCORE_TEST_PARAMS')
  if (!stored) writeSettings(USUAL)
  const cursorMoveType = stored?.cursorMoveType === 'smooth' ? 'smooth' : 'jump'
  return { ...USUAL, ...stored, rank: levelOf(stored?.rank), cursorMoveType }
}
