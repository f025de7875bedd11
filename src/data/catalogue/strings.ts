/*
 * Holds the syllabuses of the four string instruments as tables with one row a level, and turns
 * each row into titled groups of entries. Row index, level title and counts belong together, so a
 * level added to one table needs its row in the others. The later cello sets are computed instead,
 * from a shifted place in the table of melodies.
 */
import { Catalogue, gradeTitles, type Group, type Level, melodyAt, MELODIES } from './build'
import { keys, studies, works, type Entry } from './entries'

const violinScales: Entry[][] = [
  keys('G D A', 'S'),
  keys('A E Bb', 'S'),
  [...keys('G/a', 'Ss'), ...keys('Bb', 'S')],
  [...keys('Bb/b', 'Ss'), ...keys('C D', 'S')],
  keys('C/a D/b', 'Ss'),
  keys('Bb/g Eb/c', 'Ss'),
  keys('G/g A/a', 'Ss'),
  [...keys('Bb/bb C/c', 'Ss'), ...keys('A D G A E B', 'S')],
  keys('G/g A/a', 'SsVWO'),
  keys('Bb/bb C/c', 'SsVWO'),
  keys('B/b D/d', 'SsVWO'),
  keys('Eb/eb E/e', 'SsVWO'),
]
/** Études, prescribed pieces and own choice of each level. */
const violinPieces = [
  [2, 8, 2],
  [3, 5, 4],
  [9, 5, 4],
  [10, 4, 5],
  [10, 5, 3],
  [10, 6, 3],
  [7, 3, 4],
  [10, 4, 6],
  [11, 4, 5],
  [10, 4, 4],
  [9, 3, 5],
  [9, 3, 5],
] as const

/**
 * The fallback catalogue clones this one and keeps its first two levels, so 启蒙级 and 基础级 have to
 * stay in front.
 */
export const violin = new Catalogue('Violin', '小提琴').add(
  'sy',
  violinScales.map((scales, i): Level => {
    const [etudes, prescribed, chosen] = violinPieces[i]!
    // Not one unbroken range: row 7, the sixth grade, has the early headings although row 6 has
    // the later ones.
    const early = i < 6 || i === 7
    return {
      ...(i === 11 && { version: '2' }),
      groups: [
        [early ? '音阶' : '音阶与琶音', scales],
        ['练习曲', studies(etudes)],
        [early ? '指定曲目' : '指定乐曲', works(prescribed)],
        [early ? '自选曲目' : '自选乐曲', works(chosen)],
      ],
    }
  }),
  ['启蒙级', '基础级', ...gradeTitles()],
)

export const viola = new Catalogue('Viola', '中提琴').add(
  'sy',
  [
    { noshowFlag: true, groups: [] },
    {
      noshowFlag: true,
      groups: [
        ['音阶', keys('Eb F', 'S')],
        ['练习曲', studies(4)],
        ['指定曲目', works(3)],
      ],
    },
  ],
  ['八级', '九级'],
)

export const contrabass = new Catalogue('Contrabass', '低音提琴').add('sy', [
  { noshowFlag: true, groups: [] },
  {
    noshowFlag: true,
    groups: [
      ['音阶', keys('A Bb', 'S')],
      ['练习曲', studies(2)],
      ['乐曲', works(5)],
    ],
  },
])

/**
 * A pair such as "/c" has no major key and may only meet small letters; a capital would call
 * `toUpperCase` on a missing character and throw.
 */
const celloScales = [
  keys('C G', 'SA', 1),
  keys('F D', 'SA', 1),
  keys('A Bb', 'SA', 1),
  keys('C D', 'SA', 2),
  keys('G A', 'SA', 2),
  keys('F Eb', 'SA', 2),
  keys('Bb E', 'SA', 2),
  keys('C D', 'SA'),
  keys('Eb F', 'SA', 3),
  [...keys('G E', 'SA', 3), ...keys('/c', 'sa', 3)],
  [...keys('A Bb', 'SA'), ...keys('/e', 'sa')],
  [...keys('C F', 'SA'), ...keys('/d', 'sa')],
  [...keys('D Eb', 'SA', 4), ...keys('/f', 'sa', 4)],
]

const melodiesFrom = (place: number, count: number): Entry[] =>
  Array.from({ length: count }, (_, i) => ({ name: '{}', kind: 'work', melody: melodyAt(place + i) }))

/** One étude and two or three pieces a level. Each set chooses other pieces; the orchestral excerpts are the same. */
const celloSet = (choice: number): Level[] => {
  const pieces = [2, 2, 2, 2, 2, 3, 3, 3, 3, 2]
  const excerpts = [0, 0, 0, 0, 2, 2, 0, 1, 2, 3]
  return pieces.map((count, i): Level => {
    const groups: Group[] = [
      ['练习曲', studies(1)],
      ['乐曲', melodiesFrom(i + choice, count)],
    ]
    // `choice` is left out of the place, which keeps the excerpts equal in all sets. For i = 9
    // three melodies start at 6 + MELODIES.length; a count of 0 adds no group.
    if (excerpts[i]) groups.push(['考级乐队片段', melodiesFrom(i - excerpts[i] + MELODIES.length, excerpts[i])])
    if (i === 6) groups.push(['考级指定乐曲', melodiesFrom(i + MELODIES.length - 1, 1)])
    return { groups }
  })
}
/**
 * Each call of `celloSet` builds new levels, so the changes below stay within their own set.
 */
const firstSet = celloSet(0)
firstSet[0] = { groups: [['一级曲目', firstSet[0]!.groups.flatMap(([, entries]) => entries)]] }
// Position 0 held the étude, which the scales replace here.
firstSet[6]!.groups[0] = ['音阶与琶音', keys('Bb', 'X')]
const thirdSet = celloSet(3)
thirdSet[8]!.version = 1

export const cello = new Catalogue('Cello', '大提琴')
  .add(
    'sy',
    celloScales.map((scales, i) => ({
      groups: [
        ['音阶与琶音', scales],
        ['练习曲', studies(3)],
        [i ? '乐曲' : '指定曲目', works(i < 5 ? 6 : i < 7 ? 4 : 3)],
        ...(i < 5 ? [] : [['协奏曲', works(3)] as Group]),
        ...(i < 7 ? [] : [['奏鸣曲', works(3)] as Group]),
      ],
    })),
    ['启蒙级', '基础级', '预备级', ...gradeTitles()],
  )
  .add('syx', firstSet)
  .add('syx2', celloSet(2))
  .add('syx3', thirdSet)
