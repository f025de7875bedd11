import { parseNoteName } from './music'
import type { ToneNote } from './records'

/** What stands on a stave: a note, a chord, a bar line. */
export type Item = ToneNote | ToneNote[] | 'barLine'

/** "C4/4 #F4+A4/2. r/8 | bE5": how people write music in data and lessons. Without a length it is a whole note. */
export const parseNotes = (text: string): Item[] => text.split(/\s+/).filter(Boolean).map(parseItem)

function parseItem(word: string): Item {
  if (word === '|') return 'barLine'
  const [names = '', length = '1'] = word.split('/')
  const duration = length.replace('.', '')
  const dot = length.endsWith('.') ? { point: 1 as const } : {}
  if (names === 'r') return { tone: 'B', pitch: '4', sharp: '', duration: `${duration}r`, ...dot }
  const notes = names.split('+').map((name) => ({ ...parseNoteName(name), duration, ...dot }))
  return notes.length > 1 ? notes : notes[0]!
}

/** The notes of a question, with the bar lines that follow them. */
export const withBarLines = (notes: ToneNote[]): Item[] =>
  notes.flatMap((note): Item[] => (note.barLine || note.BarLine === 1 ? [note, 'barLine'] : [note]))
