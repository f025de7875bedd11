const NAMES = ['C', 'C♯', 'D', 'D♯', 'E', 'F', 'F♯', 'G', 'G♯', 'A', 'A♯', 'B']

export interface NoteName {
  letter: string
  /** "♯", "♭" or nothing. */
  sign: string
  octave: number
}

/** Of a MIDI note number. A black key is a sharp, unless the sign is given with which it is written. */
export function nameOf(note: number, written?: string): NoteName {
  const [letter = '', sharp = ''] = NAMES[(written === '♭' ? note + 1 : note) % 12]!
  return { letter, sign: written ?? sharp, octave: Math.floor(note / 12) - 1 }
}
