import type { Item } from '../../shared/parseNotes'

/** Note values by the names that the questions give them. */
const VALUES: Record<string, number> = { all: 1, two: 2, four: 4, eight: 8, sixteen: 16 }
export const tripletKeys = Object.keys(VALUES)

const notes = (count: number, duration: number): Item[] =>
  Array.from({ length: count }, (_, i) => ({
    tone: 'F',
    pitch: 4,
    sharp: '' as const,
    duration: `${duration}`,
    ...(!i && count > 1 && { links: count, ...(duration > 4 && { group: count }) }),
  }))

export const valueItems = (key: string) => notes(1, VALUES[key]!)
/** Three in the time of two: each is half as long as the whole. */
export const tripletNotes = (key: string) => notes(3, 2 * VALUES[key]!)
