import type { PlayPattern } from '@/engine/judging/osmdAnalyser'

/** The ways to practise, in the order of the menu, each with its colour. */
const MODES: { mode: PlayPattern; label: string; picture: string; tint: string }[] = [
  { mode: 'SELECT_RANGE', label: '选段', picture: 'chooseRange', tint: '--sky-tint' },
  { mode: 'SINGMODE', label: '视唱', picture: 'sing_mode', tint: '--sing-tint' },
  { mode: 'PRACTICE', label: '练习', picture: 'practice_mode', tint: '--play-tint' },
  { mode: 'FOLLOW', label: '识谱', picture: 'follow_mode', tint: '--read-tint' },
  { mode: 'EVALUATION', label: '评测', picture: 'evaluation_mode', tint: '--test-tint' },
]

/** Chords and strokes can't be recognised well enough. */
const WITHOUT: Record<string, PlayPattern[] | undefined> = {
  Piano: ['FOLLOW'],
  Percussion: ['FOLLOW', 'EVALUATION'],
  ClassicalGuitar: ['FOLLOW', 'EVALUATION'],
  FolkGuitar: ['FOLLOW', 'EVALUATION'],
}

export const modesFor = (instrument: string) => MODES.filter(({ mode }) => !WITHOUT[instrument]?.includes(mode))
