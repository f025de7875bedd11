import { LETTERS, parseNoteName, placeOf, type Spelled } from '../music'

/** Two ledger lines below and above. */
const LOWEST = placeOf(parseNoteName('A3'))
const HIGHEST = placeOf(parseNoteName('C6'))
/** Only scales have them. */
const ODD = ['#E', '#B', 'bC', 'bF']

export const isPlain = ({ tone, sharp }: Spelled) => ['', '#', 'b'].includes(sharp) && !ODD.includes(sharp + tone)
export const isReadable = (note: Spelled) => placeOf(note) >= LOWEST && placeOf(note) <= HIGHEST

/** Every note that a pupil is to read. */
export const NOTES: Spelled[] = ['3', '4', '5', '6']
  .flatMap((pitch) => [...LETTERS].flatMap((tone) => ['', '#', 'b'].map((sharp) => ({ tone, pitch, sharp }))))
  .filter((note) => isPlain(note) && isReadable(note))
