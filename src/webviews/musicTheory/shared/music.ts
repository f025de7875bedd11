import type { Sharp } from './records'

/** A note as it is spelled: C♯ and D♭ are two notes. Only the tables meet double accidentals. */
export interface Spelled {
  tone: string
  pitch: string | number
  sharp: string
}

export const LETTERS = 'CDEFGAB'
const SEMITONES = [0, 2, 4, 5, 7, 9, 11]
const ALTER: Record<string, number> = { bb: -2, b: -1, n: 0, '': 0, '#': 1, '##': 2 }
const ALTERED = ['bb', 'b', '', '#', '##']

/** "#C4": accidental, letter, octave. */
export const parseNoteName = (name: string) => ({
  tone: name.at(-2)!,
  pitch: name.at(-1)!,
  sharp: name.slice(0, -2) as Sharp,
  duration: '',
})
export const nameOf = ({ tone, pitch, sharp }: Spelled) => sharp + tone + pitch

/** In semitones; the middle C is 60. */
export const midiOf = ({ tone, pitch, sharp }: Spelled) =>
  SEMITONES[LETTERS.indexOf(tone)]! + 12 * (Number(pitch) + 1) + (ALTER[sharp] ?? 0)
/** In letters from C0. */
export const placeOf = ({ tone, pitch }: Pick<Spelled, 'tone' | 'pitch'>) => LETTERS.indexOf(tone) + 7 * Number(pitch)

/** The note so many letters and semitones above; nothing when it would need more than a double accidental. */
export function above(note: Spelled, steps: number, semitones: number): Spelled | undefined {
  const place = placeOf(note) + steps
  const plain = { tone: LETTERS[place % 7]!, pitch: String(Math.floor(place / 7)), sharp: '' }
  const sharp = ALTERED[midiOf(note) + semitones - midiOf(plain) + 2]
  return sharp === undefined ? undefined : { ...plain, sharp }
}

const WHITE = [...SEMITONES, 12]
/** "大三", "纯五", "增四" … of two notes up to an octave apart, the lower first. */
export function intervalName(low: Spelled, high: Spelled) {
  const steps = placeOf(high) - placeOf(low)
  const over = midiOf(high) - midiOf(low) - WHITE[steps]!
  const names = [0, 3, 4, 7].includes(steps) ? ['', '减', '纯', '增'] : ['减', '小', '大', '增']
  return names[over + 2]! + '一二三四五六七八'[steps]
}

/**
 * Sharps of a key, flats below 0. Both spellings count: "bB", "#f" (small letters are minor) in the questions, "Bb", "F#m"
 * on the stave.
 */
export function signsOf(key: string): number {
  const [, before = '', letter, after = '', m] =
    /^([#b]?)([A-Ga-g])$/.exec(key) ?? /^()([A-G])([#b]?)(m?)$/.exec(key) ?? []
  if (!letter) throw new Error(`"${key}" is no key`)
  const isMinor = m || letter !== letter.toUpperCase()
  const fifths = 'FCGDAEB'.indexOf(letter.toUpperCase()) - 1
  return fifths + 7 * { '': 0, '#': 1, b: -1 }[before || after]! - (isMinor ? 3 : 0)
}

/** The accidental that a signature gives each letter. */
export const signature = (signs: number): Record<string, Sharp | undefined> =>
  Object.fromEntries(
    [...(signs > 0 ? 'FCGDAEB' : 'BEADGCF')].slice(0, Math.abs(signs)).map((letter) => [letter, signs > 0 ? '#' : 'b']),
  )
