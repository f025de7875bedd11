const NAMES = ['C', '♯C', 'D', '♯D', 'E', 'F', '♯F', 'G', '♯G', 'A', '♯A', 'B']
/** From a sounding note to the letter that carries the sign. */
const TO_LETTER = { '♯': -1, '♭': 1, '': 0 }

export type Sign = keyof typeof TO_LETTER

const nameOf = (note: number, sign: Sign) => sign + NAMES[(note + TO_LETTER[sign] + 12) % 12]!

export const awaitedName = (note: number, sign: Sign) => (note ? nameOf(note, sign) : 0)
/** Spelled like the awaited note, when it needs a sign at all. */
export const heardName = (note: number, sign: Sign) => nameOf(note, NAMES[note % 12]!.length > 1 ? sign : '')
