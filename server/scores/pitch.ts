/** A written pitch: letters above C0 (C4 is 28), and how far a sign alters it. */
export interface Pitch {
  letter: number
  alter: number
}

const SEMITONES = [0, 2, 4, 5, 7, 9, 11]
/** Letters in the order in which a key signature sharpens them; flats come from the other end. */
const SHARPENED = [3, 0, 4, 1, 5, 2, 6]

export const nameOf = ({ letter }: Pitch) => 'cdefgab'[letter % 7]!
export const octaveOf = ({ letter }: Pitch) => Math.floor(letter / 7)
export const midiOf = (pitch: Pitch) => 12 * (octaveOf(pitch) + 1) + SEMITONES[pitch.letter % 7]! + pitch.alter

/** The pitch so many letters and semitones higher: a third is 2 letters, a major one 4 semitones. */
export function above(pitch: Pitch, letters: number, semitones: number): Pitch {
  const letter = pitch.letter + letters
  return { letter, alter: midiOf(pitch) + semitones - midiOf({ letter, alter: 0 }) }
}

/** What a signature of so many sharps (or flats, below 0) does to a letter. */
export function alterIn(signature: number, letter: number): number {
  const place = SHARPENED.indexOf(letter % 7)
  return signature > place ? 1 : signature < place - 6 ? -1 : 0
}

/** "Bb" or "F#", in the octave from C4. */
export const pitchOf = (key: string): Pitch => ({
  letter: 28 + 'CDEFGAB'.indexOf(key[0]!),
  alter: key[1] === '#' ? 1 : key[1] === 'b' ? -1 : 0,
})

/** Sharps of the major key on a tonic, flats below 0. */
export const majorSignature = ({ letter, alter }: Pitch) => SHARPENED.indexOf(letter % 7) - 1 + 7 * alter
/** The tonic of a major signature, in the octave from C4. */
export const majorTonic = (signature: number): Pitch => {
  const letter = 28 + ((((signature * 4) % 7) + 7) % 7)
  return { letter, alter: alterIn(signature, letter) }
}
