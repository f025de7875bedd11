import type { Family, ToneNote } from '../records'

/** One or two beats of a rhythm. */
export interface RhythmCell {
  toneList: ToneNote[]
  /** As part of a whole note: "4" is one beat, "2" are two. */
  duration: '4' | '2'
}

/** The lengths of the notes: "r" is a rest, "." a dot, "g3" the first of three under a beam. */
const CELLS: Record<Family, string[]> = {
  tempo: ['4', '8g2 8', '16g4 16 16 16', '8g3 16 16', '16g3 16 8', '2'],
  tempopoint: ['8.g2 16', '4. 8', '16g2 8.', '8 4.', '4. 16g2 16', '16g2 16 4.'],
  tempocut: ['16g3 8 16', '8 4 8', '16g2 16 4 8', '8 4 16g2 16', '16g2 16 4 16g2 16'],
  tempohold: ['4r', '8 8r', '8r 8', '8r 16g2 16', '16r 8g2 16', '16r 16g3 16 16'],
}
/** As written notes are stored, with all the digits. */
const DOTTED: Record<string, string> = { '8.': '5.333333', '4.': '2.666666' }

const beats = ({ duration }: ToneNote) => 4 / parseFloat(String(duration))

function cellOf(text: string): RhythmCell {
  const toneList = text.split(' ').map((written): ToneNote => {
    const [length = '', group] = written.split('g')
    return {
      tone: 'F',
      pitch: 4,
      sharp: '',
      duration: DOTTED[length] ?? length,
      ...(group && { group: Number(group) }),
      ...(DOTTED[length] && { point: 1 }),
    }
  })
  const length = toneList.reduce((sum, note) => sum + beats(note), 0)
  return { toneList, duration: Math.round(length) === 1 ? '4' : '2' }
}

/** What rhythms are built from; a cell is known by its family and its place. */
export const dataDict = Object.fromEntries(
  Object.entries(CELLS).map(([family, cells]) => [family, cells.map(cellOf)]),
) as Record<Family, RhythmCell[]>
