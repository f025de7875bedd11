/*
 * Describes the syllabuses of the woodwinds, mostly as lists of key pairs that are mapped to
 * levels by their index. `windLevel` gives the levels their common order of scales, études and
 * pieces, and the brief way letters passed to `keys` decide which scales and arpeggios a level has
 * and in what order. An entry gets its id from its place, so inserting or reordering entries
 * changes the ids of those behind. The saxophones go through tables of rows first, because two
 * instruments are built from the same ones.
 */
import { Catalogue, type Level } from './build'
import { keys, special, studies, studiesFrom, withoutScale, works, type Entry } from './entries'
import type { Form } from './types'

/** A level of scales, études and works, as all winds have it. */
export const windLevel = (scales: Entry[], etudes: Entry[], pieces: Entry[], heading = '音阶与琶音'): Level => ({
  groups: [
    [heading, scales],
    ['练习曲', etudes],
    ['乐曲', pieces],
  ],
})
/**
 * The number is written into the name and `{}` is kept for the melody, as in "乐曲2 {}".
 */
const numbered = (count: number) => works(Array.from({ length: count }, (_, i) => `乐曲${i + 1} {}`))
/** A work in several parts, each an entry of its own. */
export const suite = (count: number, title = '组曲') => Array.from({ length: count }, (_, i) => `${title} {}-${i + 1}`)

/**
 * Études thin out as the levels rise: four in the first four levels, three in the next three, then
 * two. From the eighth level on there is a single work and `title` is not asked.
 */
const fluteLevels = (title: (count: number) => Entry[]) =>
  ['C/a', 'G/e', 'F/d', 'D/b', 'Bb/g', 'A/f#', 'Eb/c', 'E/c# Ab/f', 'B/g# Db/bb', 'F#/d#'].map((pairs, i) =>
    windLevel(keys(pairs, 'Sh'), studies(i < 4 ? 4 : i < 7 ? 3 : 2), i < 7 ? title(2) : works(1)),
  )

/**
 * The third board names its entries in English: scales, whole tones, arpeggios; then by key alone the dominant sevenths,
 * and by their first note the chromatic scales.
 */
function englishScales(): Entry[] {
  // Replaces the first match only, which is enough for one sign; the capital B of "Bb" is not
  // touched.
  const signed = (key: string) => key.replace('b', '♭').replace('#', '♯')
  const entry = (key: string, name: string, form: Form, kind: Entry['kind'] = 'scale') =>
    special(`${signed(key)}${name}`, form, { kind, key })
  // The fourth key is spelled two ways: G# for its minor scales, Ab for the major one.
  const five = ['Eb', 'E', 'F#', 'G#', 'C']
  const twelve = ['C', 'C#', 'D', 'Eb', 'E', 'F', 'F#', 'G', 'Ab', 'A', 'Bb', 'B']
  return [
    ...five.flatMap((key) => [
      entry(key === 'G#' ? 'Ab' : key, ' major', 'major'),
      entry(key, ' harmonic minor', 'harmonic'),
      entry(key, ' melodic minor', 'melodic'),
    ]),
    special('Whole-tone scale on C', 'wholeTone'),
    special('Pentatonic scale on C', 'gong'),
    ...['Eb', 'E', 'F', 'G', 'A', 'B', 'C'].flatMap((key) => [
      entry(key, ' major', 'major', 'arpeggio'),
      entry(key, ' minor', 'harmonic', 'arpeggio'),
    ]),
    ...['Eb', 'E', 'F', 'Ab', 'C'].map((key) => entry(key, '', 'dominant7', 'arpeggio')),
    ...twelve.map((key) => entry(key, '', 'chromatic')),
  ]
}

/**
 * The first board takes scales and études by position out of the finished levels, so it depends on
 * the group order of `windLevel`. Its first five levels differ from the second board only in the
 * numbered names of the works.
 */
export const flute = new Catalogue('Flute', '长笛')
  .add(
    'sy',
    fluteLevels(works).map((level, i) =>
      i < 5 ? windLevel(level.groups[0]![1], level.groups[1]![1], numbered(2)) : level,
    ),
  )
  .add('syx', fluteLevels(works))
  .add(
    'yh',
    [
      {
        version: 3,
        groups: [
          ['音阶与琶音', englishScales()],
          ['乐曲', works(2)],
        ],
      },
    ],
    ['八级'],
  )

const oboeKeys = ['C/a', 'F/e', 'Bb/g', 'Eb/b', 'E/c#', 'Ab/f', 'Db/bb', 'B/g#']
/**
 * Joined by spaces because `studies` splits its text there: a count of 2 gives "练习曲（1）" and
 * "练习曲（2）".
 */
const bracketed = (count: number) => studies(Array.from({ length: count }, (_, i) => `（${i + 1}）`).join(' '))
/**
 * The calls below run through the book without a gap, from 1 to 31. A changed count in one level
 * moves the first number of each level after it.
 */
const technique = (first: number, count: number) => studiesFrom('双簧管技巧练习', first, count)
const wholeTone = special('全音音阶', 'wholeTone')

/**
 * In "S-1S-2s-1s-2s-3B" the number names the entry and picks its figure: "S-2" on E gives
 * "E大调音阶-2", played in thirds, and "s-3" on c# gives "♯c小调音阶-3", played in groups of four steps.
 */
export const oboe = new Catalogue('Oboe', '双簧管')
  .add('sy', [
    ...oboeKeys.map((pair, i) =>
      windLevel(keys(pair, 'Ss'), i < 5 ? bracketed(2) : studies(2), works(i < 5 ? 1 : ['乐曲'])),
    ),
    windLevel([special('半音阶', 'chromatic')], studies(2), works(1)),
    windLevel([wholeTone], studies(2), works(1)),
  ])
  .add('syx', [
    windLevel(keys('C/a', 'Ss'), technique(1, 4), works([...suite(4, '第一组曲'), ...suite(4, '第二组曲')])),
    windLevel(keys('F/e', 'Ss'), technique(5, 4), works(2)),
    windLevel(keys('Bb/g', 'Ss'), technique(9, 4), works(2)),
    windLevel(keys('Eb/c', 'SsB'), technique(13, 4), works([...suite(3), '{}'])),
    windLevel(
      keys('E/c#', 'S-1S-2s-1s-2s-3B'),
      technique(17, 3),
      works([...suite(4, '第一组曲'), ...suite(4, '第二组曲')]),
    ),
    windLevel(keys('Ab/f', 'Ss'), technique(20, 3), works(2)),
    windLevel(keys('Db/bb', 'Ss'), technique(23, 3), works(2)),
    windLevel(keys('B/g#', 'Ss'), technique(26, 2), works(1)),
    windLevel(keys('F#/d#', 'Ss'), technique(28, 2), works(1)),
    windLevel([wholeTone], technique(30, 2), works(1)),
  ])

const clarinetKeys = ['C/a', 'G/e', 'F/d', 'Bb/g', 'D/b', 'Eb/c', 'A/f#', 'Ab/f', 'E/c#', 'Db/bb']

export const clarinet = new Catalogue('Clarinet', '单簧管')
  .add(
    'sy',
    clarinetKeys.map((pair, i) => {
      // The fourth level alone has five works.
      const count = i === 3 ? 5 : 4
      return windLevel(keys(pair, 'Shm'), studies(4), i < 5 ? numbered(count) : works(count))
    }),
  )
  .add(
    'syx',
    clarinetKeys.map((pair, i) =>
      windLevel(keys(pair, i === 2 ? 'S-1S-2S-3hm-1m-2m-3' : 'Shm'), studies(2), works(i === 1 ? suite(2) : 2)),
    ),
  )

/**
 * The tonic stays E in all five; the form alone makes the mode.
 */
const fiveModes = [
  special('E宫调式音阶', 'gong', { key: 'E' }),
  special('E商调式音阶', 'shang', { key: 'E' }),
  special('E角调式音阶', 'jue', { key: 'E' }),
  special('E徵调式音阶', 'zhi', { key: 'E' }),
  special('E羽调式音阶', 'yu', { key: 'E' }),
]

/**
 * "Kk" carries no word of its own, so those entries are named by key and mode alone, such as
 * "♭A大调", and practise scale and arpeggio together.
 */
export const bassoon = new Catalogue('Bassoon', '大管')
  .add('sy', [
    ...['F/d', 'C/a', 'G/e', 'D/b', 'Bb/g', 'A/f#'].map((pair, i) =>
      windLevel(keys(pair, 'STmht'), studies(2), works(i ? 1 : 2)),
    ),
    ...['Ab/f E/c#', 'Db/bb B/g#', 'F#/d#'].map((pairs) => windLevel(keys(pairs, 'Kk'), studies(2), works(1))),
    windLevel(fiveModes, studiesFrom('大管技巧练习', 30, 1), works(1)),
  ])
  .add('syx', [
    windLevel(keys('F/d', 'SAnhma'), studies(2), works(2)),
    windLevel(keys('C/a', 'STAnhma'), studies(2), works(2)),
    windLevel(keys('G/e', 'SAhma'), studies(2), works(2)),
    ...['Bb/g', 'D/b', 'E/c#'].map((pair) => windLevel(keys(pair, 'STAnhma'), studies(2), works(2))),
    ...['F/d', 'D/b', 'Ab/f', 'B/g#'].map((pair) => windLevel(keys(pair, 'Xx'), studies(2), works(2))),
  ])

/** Jazz patterns: chords of a key by their steps, and what the pentatonic sequences play on each note. */
const TWO_FIVE = [1, 3, 5, 7, 6, 4, 3, 1]
/**
 * Steps count from 0 at the tonic, and 7 is the tonic an octave higher. In C this reads D F G B, C
 * G E C.
 */
const TWO_FIVE_ONE = [1, 3, 4, 6, 7, 4, 2, 0]
/**
 * Indexes into the five notes of the scale, not letters: on C, [0, 2, 1, 3] is C E D G.
 */
const PENTATONIC = [
  [0, 1, 2, 3],
  [3, 2, 1, 0],
  [0, 2, 1, 3],
  [0, 3, 2, 1],
]
/**
 * Takes the first `count` figures, so the set in semitones repeats the first two of the set in
 * whole tones.
 */
const sequences = (name: string, count: number, moves: 1 | 2) =>
  PENTATONIC.slice(0, count).map((figure, i) => special(`${name}${i + 1}`, 'gong', { figures: [figure], moves }))
const diminishedPattern = special('减音阶音型', 'diminished', { figures: [[0, 1, 2, 3]] })

/**
 * In the last row `with` puts 无穷动 in the place of the fifth étude; the next one is still 练习曲6.
 */
const saxophoneSy: [heading: string, scales: Entry[], etudes: Entry[], pieces: number][] = [
  ['音阶与琶音', keys('C/a G/e F/d', 'SAha'), studies(4), 4],
  ['音阶与琶音', keys('D/b Bb/g', 'SAhma'), studies(4), 4],
  ['音阶与琶音', keys('A/f# Eb/c', 'SAhma'), studies(4), 5],
  ['音阶与琶音', keys('E/c# Ab/f', 'SAhma'), studies(4), 4],
  ['音阶与琶音', keys('B/g# Db/bb', 'SAhma'), studies(5), 5],
  ['音阶与琶音', keys('F#/d# Gb/eb', 'SAhma'), studies(5), 5],
  ['和弦模进', keys('C F Bb Eb Ab Db F# B E A D G', 'Q'), studies(6), 5],
  ['音阶与琶音', keys('C F Bb Eb Ab Db F# B E A D G', 'P'), studies(6), 5],
  [
    '音型模进',
    [...sequences('五声音型全音模进', 4, 2), ...sequences('五声音型半音模进', 2, 1)],
    studies('一 二 三 四 五 六'),
    6,
  ],
  [
    '音阶与音型模进',
    [
      diminishedPattern,
      special('音型模进', 'major', { figures: [[0, 2, 1, 3]] }),
      special('II–V–I进行', 'major', { figures: [TWO_FIVE_ONE], moves: 2 }),
      special('布鲁斯音阶', 'blues'),
    ],
    studies(7).with(4, { name: '无穷动', kind: 'study' }),
    7,
  ],
]
const numberedArpeggios = (entries: Entry[]) => {
  // Counts on across the keys of one call: B major, g# minor, Db major and bb minor become 琶音1 to
  // 琶音4. Scales keep their names.
  let number = 0
  return entries.map((entry) => (entry.kind === 'arpeggio' ? { ...entry, name: `琶音${++number}` } : entry))
}
/**
 * The order of the letters is the order of the entries: "ShmAa" puts both arpeggios behind the
 * scales of a pair. In the seventh level the two spellings share the arpeggios, F# giving the
 * major one and eb the minor one.
 */
const saxophoneSyx: typeof saxophoneSy = [
  ['音阶与琶音', keys('C/a', 'SAhma'), studies(4), 2],
  ['音阶与琶音', keys('G/e F/d', 'ShmAa'), studies(4), 2],
  ['音阶与琶音', keys('D/b Bb/g', 'ShmAa'), studies(4), 2],
  ['音阶与琶音', withoutScale(keys('A/f# Eb/c', 'ShmAa')), studies(4), 2],
  ['音阶与琶音', withoutScale(keys('E/c# Ab/f', 'ShmAa')), studies(3), 2],
  ['音阶与琶音', numberedArpeggios(withoutScale(keys('B/g# Db/bb', 'ShmAa'))), studies(3), 2],
  ['音阶与琶音', withoutScale([...keys('F#/d#', 'ShmA'), ...keys('Gb/eb', 'Shma')]), studies(3), 2],
  ['和弦模进', keys('C F Bb Eb A D G', 'Q'), studies(3), 1],
  ['和弦模进', keys('Ab Db F# B E', 'Q'), studies(2), 1],
  [
    '音阶与音型模进',
    [
      diminishedPattern,
      special('布鲁斯音阶', 'blues'),
      special('II–V进行', 'major', { figures: [TWO_FIVE], moves: 2 }),
    ],
    studies(2),
    1,
  ],
]
const saxophoneLevels = (table: typeof saxophoneSy) =>
  table.map(([heading, scales, etudes, pieces]) => windLevel(scales, etudes, works(pieces), heading))

/** Both saxophones have one syllabus. */
const saxophones = (engName: string, name: string) =>
  new Catalogue(engName, name).add('sy', saxophoneLevels(saxophoneSy)).add('syx', saxophoneLevels(saxophoneSyx))
/**
 * Ids begin with the English name, which keeps the two saxophones apart although their rows are
 * the same.
 */
export const saxophone = saxophones('Saxophone', '萨克斯')
export const tenorSaxophone = saxophones('TenorSaxophone', '次中音萨克斯')
