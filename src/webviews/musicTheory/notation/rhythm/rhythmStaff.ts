import type { Staff, ToneNote } from '../../shared/records'
import type { StaffPicture } from '../drawing/drawStaff'
import { withBarLines, type Item } from '../../shared/parseNotes'

export const SCALE = 1
const ROOM = 25
const DOTTED_ROOM = 32
const isDotted = (item: Item) => typeof item === 'object' && 'point' in item && !!item.point

/** A rhythm: everything stands on the lowest space, side by side, whatever its length. */
export const rhythmStaff = ({ Clef, TimeSignature }: Staff, items: Item[], scale = SCALE): StaffPicture => ({
  clef: Clef,
  time: TimeSignature,
  end: true,
  layout: 'row',
  items,
  room: (item) => (isDotted(item) ? DOTTED_ROOM : ROOM),
  scale,
  height: 102 * scale,
})

/** What somebody wrote as a rhythm: notes with their bar lines, or tokens. */
export const itemsOf = (content: unknown): Item[] => {
  if (!Array.isArray(content)) return []
  return typeof content[0] === 'string' ? entriesOf(content).map(itemOf) : withBarLines(content as ToneNote[])
}

/** A note, a rest or a bar line: "4", "8r", "barLine". */
export interface Entry {
  tone: string
  point: 0 | 1
}
/** "4", "point" is one dotted quarter. */
export const entriesOf = (tokens: string[]) =>
  tokens.reduce<Entry[]>((entries, tone) => {
    const last = entries.at(-1)
    if (tone !== 'point') return [...entries, { tone, point: 0 }]
    return last ? [...entries.slice(0, -1), { ...last, point: 1 }] : entries
  }, [])
export const tokensOf = (entries: Entry[]) => entries.flatMap(({ tone, point }) => (point ? [tone, 'point'] : [tone]))

export const itemOf = ({ tone, point }: Entry): Item =>
  tone === 'barLine'
    ? 'barLine'
    : { tone: 'F', pitch: 4, sharp: '', duration: tone, ...(point && { point: 1 as const }) }
