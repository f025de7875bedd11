const NAMES = ['C', 'C♯', 'D', 'D♯', 'E', 'F', 'F♯', 'G', 'G♯', 'A', 'A♯', 'B']

export interface NoteName {
  letter: string
  /** "♯", or nothing. */
  sharp: string
  octave: number
}

/** Of a MIDI note number. */
export function nameOf(note: number): NoteName {
  const [letter = '', sharp = ''] = NAMES[note % 12]!
  return { letter, sharp, octave: Math.floor(note / 12) - 1 }
}

export const frequencyOf = (note: number) => 440 * 2 ** ((note - 69) / 12)
