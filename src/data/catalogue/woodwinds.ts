import { Catalogue, type Level } from './build'
import { keys, special, studies, works, type Entry } from './entries'

/** A level of scales, études and works, as all winds have it. */
export const windLevel = (scales: Entry[], etudes: Entry[], pieces: Entry[], heading = '音阶与琶音'): Level => ({
  groups: [
    [heading, scales],
    ['练习曲', etudes],
    ['乐曲', pieces],
  ],
})
const numbered = (count: number) => works(Array.from({ length: count }, (_, i) => `乐曲${i + 1} {}`))
const parts = (name: string, count: number) => Array.from({ length: count }, (_, i) => `${name}-${i + 1}`)

const fluteLevels = (title: (count: number) => Entry[]) =>
  ['C/a', 'G/e', 'F/d', 'D/b', 'Bb/g', 'A/f#', 'Eb/c', 'E/c# Ab/f', 'B/g# Db/bb', 'F#/d#'].map((pairs, i) =>
    windLevel(keys(pairs, 'Sh'), studies(i < 4 ? 4 : i < 7 ? 3 : 2), i < 7 ? title(2) : works(1)),
  )

/** The third board names its entries in English. */
function englishScales(): Entry[] {
  const signed = (key: string) => key.replace('b', '♭').replace('#', '♯')
  const entry = (key: string, name: string, form: Parameters<typeof special>[1], kind: Entry['kind'] = 'scale') =>
    special(`${signed(key)}${name}`, form, kind, key)
  const five = ['Eb', 'E', 'F#', 'G#', 'C']
  const twelve = ['C', 'C#', 'D', 'Eb', 'E', 'F', 'F#', 'G', 'Ab', 'A', 'Bb', 'B']
  return [
    ...five.flatMap((key) => [
      entry(key === 'G#' ? 'Ab' : key, ' major', 'major'),
      entry(key, ' harmonic minor', 'harmonic'),
      entry(key, ' melodic minor', 'melodic'),
    ]),
    special('Chromatic scale on C', 'chromatic'),
    special('Whole-tone scale on C', 'wholeTone'),
    ...['Eb', 'E', 'F', 'G', 'A', 'B', 'C'].flatMap((key) => [
      entry(key, ' major', 'major', 'arpeggio'),
      entry(key, ' minor', 'harmonic', 'arpeggio'),
    ]),
    ...['Eb', 'E', 'F', 'Ab', 'C'].map((key) => entry(key, '', 'dominant7', 'arpeggio')),
    ...twelve.map((key) => entry(key, '', 'diminished7', 'arpeggio')),
  ]
}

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
const bracketed = (count: number) => studies(Array.from({ length: count }, (_, i) => `（${i + 1}）`).join(' '))
const wholeTone = special('全音音阶', 'wholeTone')

export const oboe = new Catalogue('Oboe', '双簧管')
  .add('sy', [
    ...oboeKeys.map((pair, i) =>
      windLevel(keys(pair, 'Ss'), i < 5 ? bracketed(2) : studies(2), works(i < 5 ? 1 : ['乐曲'])),
    ),
    windLevel([special('半音阶', 'chromatic')], studies(2), works(1)),
    windLevel([wholeTone], studies(2), works(1)),
  ])
  .add('syx', [
    windLevel(keys('C/a', 'Ss'), studies(4), works([...parts('{}', 4), ...parts('组曲 {}', 4)])),
    windLevel(keys('F/e', 'Ss'), studies(4), works(2)),
    windLevel(keys('Bb/g', 'Ss'), studies(4), works(2)),
    windLevel(keys('Eb/c', 'SsB'), studies(4), works([...parts('{}', 3), '{}'])),
    windLevel(keys('E/c#', 'S-1S-2s-1s-2s-3B'), studies(3), works([...parts('{}', 4), ...parts('组曲 {}', 4)])),
    ...['Ab/f', 'Db/bb'].map((pair) => windLevel(keys(pair, 'Ss'), studies(3), works(2))),
    ...['B/g#', 'F#/d#'].map((pair) => windLevel(keys(pair, 'Ss'), studies(2), works(1))),
    windLevel([wholeTone], studies(2), works(1)),
  ])

const clarinetKeys = ['C/a', 'G/e', 'F/d', 'Bb/g', 'D/b', 'Eb/c', 'A/f#', 'Ab/f', 'E/c#', 'Db/bb']

export const clarinet = new Catalogue('Clarinet', '单簧管')
  .add(
    'sy',
    clarinetKeys.map((pair, i) => {
      const count = i === 3 ? 5 : 4
      return windLevel(keys(pair, 'Shm'), studies(4), i < 5 ? numbered(count) : works(count))
    }),
  )
  .add(
    'syx',
    clarinetKeys.map((pair, i) =>
      windLevel(keys(pair, i === 2 ? 'S-1S-2S-3hm-1m-2m-3' : 'Shm'), studies(2), works(i === 1 ? parts('{}', 2) : 2)),
    ),
  )

const fiveModes = [
  special('E宫调式音阶', 'gong', 'scale', 'E'),
  special('E商调式音阶', 'shang', 'scale', 'E'),
  special('E角调式音阶', 'jue', 'scale', 'E'),
  special('E徵调式音阶', 'zhi', 'scale', 'E'),
  special('E羽调式音阶', 'yu', 'scale', 'E'),
]

export const bassoon = new Catalogue('Bassoon', '大管')
  .add('sy', [
    ...['F/d', 'C/a', 'G/e', 'D/b', 'Bb/g', 'A/f#'].map((pair, i) =>
      windLevel(keys(pair, 'STmht'), studies(2), works(i ? 1 : 2)),
    ),
    ...['Ab/f E/c#', 'Db/bb B/g#', 'F#/d#'].map((pairs) => windLevel(keys(pairs, 'Kk'), studies(2), works(1))),
    windLevel(fiveModes, studies(1), works(1)),
  ])
  .add('syx', [
    windLevel(keys('F/d', 'SAnhma'), studies(2), works(2)),
    windLevel(keys('C/a', 'STAnhma'), studies(2), works(2)),
    windLevel(keys('G/e', 'SAhma'), studies(2), works(2)),
    ...['Bb/g', 'D/b', 'E/c#'].map((pair) => windLevel(keys(pair, 'STAnhma'), studies(2), works(2))),
    ...['F/d', 'D/b', 'Ab/f', 'B/g#'].map((pair) => windLevel(keys(pair, 'Xx'), studies(2), works(2))),
  ])

const saxophoneSy: [heading: string, scales: Entry[], etudes: number, pieces: number][] = [
  ['音阶与琶音', keys('C/a G/e F/d', 'SAha'), 4, 4],
  ['音阶与琶音', keys('D/b Bb/g', 'SAhma'), 4, 4],
  ['音阶与琶音', keys('A/f# Eb/c', 'SAhma'), 4, 5],
  ['音阶与琶音', keys('E/c# Ab/f', 'SAhma'), 4, 4],
  ['音阶与琶音', keys('B/g# Db/bb', 'SAhma'), 5, 5],
  ['音阶与琶音', keys('F#/d# Gb/eb', 'SAhma'), 5, 5],
  ['和弦模进', keys('C F Bb Eb Ab Db F# B E A D G', 'Q'), 6, 5],
  ['音阶与琶音', keys('C F Bb Eb Ab Db F# B E A D G', 'P'), 6, 5],
  [
    '音型模进',
    [
      ...[1, 2, 3, 4].map((n) => special(`五声音型全音模进${n}`, 'gong', 'scale', ['C', 'D', 'E', 'F#'][n - 1])),
      ...[1, 2].map((n) => special(`五声音型半音模进${n}`, 'gong', 'scale', ['C', 'Db'][n - 1])),
    ],
    6,
    6,
  ],
  [
    '音阶与音型模进',
    [
      special('减音阶音型', 'diminished'),
      special('音型模进', 'wholeTone'),
      special('II–V–I进行', 'dominant7', 'arpeggio', 'G'),
      special('布鲁斯音阶', 'blues'),
    ],
    7,
    7,
  ],
]
const saxophoneSyx: typeof saxophoneSy = [
  ['音阶与琶音', keys('C/a', 'SAhma'), 4, 2],
  ['音阶与琶音', keys('G/e F/d', 'ShmAa'), 4, 2],
  ['音阶与琶音', keys('D/b Bb/g', 'ShmAa'), 4, 2],
  ['音阶与琶音', keys('A/f# Eb/c', 'ShmAa'), 4, 2],
  ['音阶与琶音', keys('E/c# Ab/f', 'ShmAa'), 3, 2],
  ['音阶与琶音', keys('B/g# Db/bb', 'ShmAa'), 3, 2],
  ['音阶与琶音', [...keys('F#/d#', 'ShmA'), ...keys('Gb/eb', 'Shma')], 3, 2],
  ['和弦模进', keys('C F Bb Eb A D G', 'Q'), 3, 1],
  ['和弦模进', keys('Ab Db F# B E', 'Q'), 2, 1],
  [
    '音阶与音型模进',
    [
      special('减音阶音型', 'diminished'),
      special('布鲁斯音阶', 'blues'),
      special('II–V进行', 'dominant7', 'arpeggio', 'G'),
    ],
    2,
    1,
  ],
]
const saxophoneLevels = (table: typeof saxophoneSy) =>
  table.map(([heading, scales, etudes, pieces]) => windLevel(scales, studies(etudes), works(pieces), heading))

/** Both saxophones have one syllabus. */
const saxophones = (engName: string, name: string) =>
  new Catalogue(engName, name).add('sy', saxophoneLevels(saxophoneSy)).add('syx', saxophoneLevels(saxophoneSyx))
export const saxophone = saxophones('Saxophone', '萨克斯')
export const tenorSaxophone = saxophones('TenorSaxophone', '次中音萨克斯')
