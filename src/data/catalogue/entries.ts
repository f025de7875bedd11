import type { Form, Piece } from './types'

/** An entry before it has its place, and with the place its id. */
export type Entry = { name: string } & Omit<Piece, 'id' | 'name' | 'instrument' | 'level'>

/** The ways to play a key, one letter each: capitals take the major key of a pair, small letters the minor one. */
const WAYS: Record<string, { word: string; kind: Piece['kind']; form?: Form; stops?: Piece['stops'] }> = {
  S: { word: '音阶', kind: 'scale' },
  A: { word: '琶音', kind: 'arpeggio' },
  X: { word: '音阶与琶音', kind: 'both' },
  K: { word: '', kind: 'both' },
  T: { word: '主三和弦与琶音', kind: 'arpeggio' },
  B: { word: '分解和弦', kind: 'arpeggio' },
  Y: { word: '琶音与分解和弦', kind: 'arpeggio' },
  D: { word: '属七和弦', kind: 'arpeggio', form: 'dominant7' },
  Q: { word: '七和弦模进', kind: 'arpeggio', form: 'dominant7' },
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
  t: { word: '主三和弦与琶音', kind: 'arpeggio' },
  b: { word: '分解和弦', kind: 'arpeggio' },
  y: { word: '琶音与分解和弦', kind: 'arpeggio' },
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
      const { word, kind, form, stops } = WAYS[letter]!
      const isMinor = letter > 'Z'
      const key = isMinor ? minor : major
      const range = octaves ? `（${OCTAVES[octaves]}）` : ''
      return {
        name: `${sign(key)}${key[0]}${isMinor ? '小调' : '大调'}${word}${number}${range}`,
        kind,
        key: key[0]!.toUpperCase() + key.slice(1),
        form: form ?? (isMinor ? 'harmonic' : 'major'),
        ...(stops && { stops }),
        ...(octaves && { octaves }),
      }
    })
  })
}

/** A technical entry with a name of its own. */
export const special = (name: string, form: Form, kind: Piece['kind'] = 'scale', key = 'C'): Entry => ({
  name,
  kind,
  key,
  form,
})

/** Études by running number, or with the given numbers ("A1 A2 B1 B2"). */
export const studies = (count: number | string): Entry[] =>
  (typeof count === 'string' ? count.split(' ') : Array.from({ length: count }, (_, i) => String(i + 1))).map(
    (number) => ({
      name: `练习曲${number}`,
      kind: 'study',
    }),
  )

/** Works: the melody behind each follows from its place. `{}` in a name stands for it. */
export const works = (count: number | string[]): Entry[] =>
  (typeof count === 'number' ? Array<string>(count).fill('{}') : count).map((name) => ({ name, kind: 'work' }))
