import type { Form, Piece } from './types'

/** An entry before it has its place, and with the place its id. */
export type Entry = { name: string } & Omit<Piece, 'id' | 'name' | 'instrument' | 'level'>

/** Figures over a scale or a chord; alone, each step is simply played. */
const THIRDS = [0, 2]
const FOURS = [0, 1, 2, 3]
const BROKEN = [0, 1, 2, 1]
const SEVENTHS = [0, 2, 4, 6]
/** What the entries of one scale practise that only differ by a number. */
const NUMBERED = [[0], THIRDS, FOURS]

/** The ways to play a key, one letter each: capitals take the major key of a pair, small letters the minor one. */
const WAYS: Record<string, { word: string } & Pick<Piece, 'kind' | 'form' | 'stops' | 'figures'>> = {
  S: { word: '音阶', kind: 'scale' },
  A: { word: '琶音', kind: 'arpeggio' },
  X: { word: '音阶与琶音', kind: 'both' },
  K: { word: '', kind: 'both' },
  T: { word: '主三和弦与琶音', kind: 'arpeggio', figures: [BROKEN, [0]] },
  B: { word: '分解和弦', kind: 'arpeggio', figures: [BROKEN] },
  Y: { word: '琶音与分解和弦', kind: 'arpeggio', figures: [[0], BROKEN] },
  D: { word: '属七和弦', kind: 'arpeggio', form: 'dominant7' },
  Q: { word: '七和弦模进', kind: 'scale', figures: [SEVENTHS] },
  P: { word: '五声音阶', kind: 'scale', form: 'gong' },
  V: { word: '三度双音音阶', kind: 'scale', stops: 3 },
  W: { word: '六度双音音阶', kind: 'scale', stops: 6 },
  O: { word: '八度双音音阶', kind: 'scale', stops: 8 },
  s: { word: '音阶', kind: 'scale' },
  n: { word: '自然音阶', kind: 'scale', form: 'natural' },
  h: { word: '和声音阶', kind: 'scale' },
  m: { word: '旋律音阶', kind: 'scale', form: 'melodic' },
  a: { word: '琶音', kind: 'arpeggio' },
  x: { word: '音阶与琶音', kind: 'both' },
  g: { word: '和声音阶与琶音', kind: 'both' },
  w: { word: '旋律音阶与琶音', kind: 'both', form: 'melodic' },
  k: { word: '', kind: 'both' },
  t: { word: '主三和弦与琶音', kind: 'arpeggio', figures: [BROKEN, [0]] },
  b: { word: '分解和弦', kind: 'arpeggio', figures: [BROKEN] },
  y: { word: '琶音与分解和弦', kind: 'arpeggio', figures: [[0], BROKEN] },
  o: { word: '减七和弦', kind: 'arpeggio', form: 'diminished7' },
}
const OCTAVES = ['', '一个八度', '两个八度', '三个八度', '四个八度']

const sign = (key: string) => (key[1] === 'b' ? '♭' : key[1] === '#' ? '♯' : '')

/**
 * Scales and arpeggios: every pair of keys ("C/a Bb/g") in each of the given ways ("SAha"). A number behind a letter
 * goes into the name, for entries that only differ by it.
 */
export function keys(pairs: string, ways: string, octaves?: Piece['octaves']): Entry[] {
  return pairs.split(' ').flatMap((pair) => {
    const [major = '', minor = ''] = pair.split('/')
    return [...ways.matchAll(/([A-Za-z])(-?\d)?/g)].map(([, letter = '', number = '']) => {
      const { word, form, ...way } = WAYS[letter]!
      const isMinor = letter > 'Z'
      const key = isMinor ? minor : major
      const range = octaves ? `（${OCTAVES[octaves]}）` : ''
      return {
        name: `${sign(key)}${key[0]}${isMinor ? '小调' : '大调'}${word}${number}${range}`,
        ...way,
        key: key[0]!.toUpperCase() + key.slice(1),
        form: form ?? (isMinor ? 'harmonic' : 'major'),
        ...(number && { figures: [NUMBERED[Math.abs(Number(number)) - 1]!] }),
        ...(octaves && { octaves }),
      }
    })
  })
}

/** Named by key and mode alone: "f和声小调". */
export const withoutScale = (entries: Entry[]): Entry[] =>
  entries.map((entry) => ({
    ...entry,
    name: entry.name.replace(/小调(和声|旋律)音阶$/, '$1小调').replace(/音阶$/, ''),
  }))

/** A technical entry with a name of its own. */
export const special = (name: string, form: Form, more: Partial<Entry> = {}): Entry => ({
  name,
  kind: 'scale',
  key: 'C',
  form,
  ...more,
})

/** Études by running number, or with the given numbers ("A1 A2 B1 B2"). */
export const studies = (count: number | string): Entry[] =>
  (typeof count === 'string' ? count.split(' ') : Array.from({ length: count }, (_, i) => String(i + 1))).map(
    (number) => ({
      name: `练习曲${number}`,
      kind: 'study',
    }),
  )
/** Études by the collection that they come from, and their numbers there. */
export const studiesFrom = (book: string, first: number, count: number): Entry[] =>
  Array.from({ length: count }, (_, i) => ({ name: `《${book}》第${first + i}首`, kind: 'study' }))

/** Works: the melody behind each follows from its place. `{}` in a name stands for it. */
export const works = (count: number | string[]): Entry[] =>
  (typeof count === 'number' ? Array<string>(count).fill('{}') : count).map((name) => ({ name, kind: 'work' }))
