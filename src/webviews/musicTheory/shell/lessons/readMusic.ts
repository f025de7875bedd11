import { midiOf, signature, signsOf } from '../../shared/music'
import type { LessonStaff, ToneNote } from '../../shared/records'
import type { StaffPicture } from '../../notation/drawing/drawStaff'
import { parseNotes, type Item } from '../../shared/parseNotes'

/**
 * Music of a lesson: the words of `parseNotes`, and marks around them. `*C4` stands out, and the E of `C4+*E4`;
 * `(C4 … C4)` is a tie or a slur, `[C4/8 D4/8 E4/8]` a triplet.
 */
export function readMusic(text: string): Pick<Required<StaffPicture>, 'items' | 'accent' | 'curves'> {
  const words = text.split(/\s+/).filter(Boolean)
  const items = parseNotes(words.map((word) => word.replace(/[[\](*)]/g, '')).join(' '))
  const places = (sign: string) => words.flatMap((word, i) => (word.includes(sign) ? [i] : []))
  const ends = { ')': places(')'), ']': places(']') }
  places('[').forEach((from, i) => ((items[from] as ToneNote).links = ends[']'][i]! - from + 1))
  const accent = places('*').flatMap((place): StaffPicture['accent'] & {} => {
    const names = words[place]!.split('+')
    return names.length < 2 ? [place] : names.flatMap((name, note) => (name.includes('*') ? [[place, note]] : []))
  })
  return { items, accent, curves: places('(').map((from, i) => [from, ends[')'][i]!]) }
}

export interface Label {
  text: string
  from: number
  to: number
}
/** Each text with the notes that it stands below. */
export function readLabels(text = ''): Label[] {
  const labels: Label[] = []
  text
    .split(/\s+/)
    .filter(Boolean)
    .forEach((word, i) => {
      if (word === '_') labels.at(-1)!.to = i
      else if (word !== '|' && word !== '.') labels.push({ text: word, from: i, to: i })
    })
  return labels
}

/** Notes whose next one is a semitone away. */
export function semitones(items: Item[], { key = 'C' }: Pick<LessonStaff, 'key'>): number[] {
  const signs = signature(signsOf(key))
  const heights = items.map((item) => {
    if (item === 'barLine' || Array.isArray(item)) return NaN
    return midiOf({ ...item, sharp: item.sharp || signs[item.tone] || '' })
  })
  return heights.flatMap((height, i) => (Math.abs(heights[i + 1]! - height) === 1 ? [i] : []))
}
