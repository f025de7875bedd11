import { Catalogue } from './build'
import { keys, studies, works } from './entries'
import { violin } from './strings'
import type { ExamType } from './types'
import { windLevel } from './woodwinds'

/** Older and smaller catalogues of two instruments, under ids that the built-in ones have too. */
const trombone = new Catalogue('Trombone', '长号').add('sy', [
  windLevel(keys('C', 'S'), studies(2), works(8)),
  windLevel(keys('F/d', 'Snhm'), studies(2), works(3)),
])

const LAYOUT = { marginTop: '0', zoom: '0.7', between: '7' }

/** The violin's two levels before the first grade. */
function violinStart(): ExamType {
  const [type] = structuredClone(violin.types) as [ExamType]
  const [content] = type.content as [ExamType['content'][0]]
  content.level.splice(2)
  for (const { scaleList } of content.level.flatMap(({ trainList }) => trainList)) {
    for (const piece of scaleList!) Object.assign(piece, LAYOUT)
  }
  return type
}

const shortNamed = (type: ExamType): ExamType => ({ ...type, typeName: '上音' })

/** What pages list while no catalogue is loaded. */
export const MusicTotalDefault = [
  { name: '长号', engName: 'Trombone', capName: 'TROMBONE', version: '0', info: trombone.types.map(shortNamed) },
  { name: '小提琴', engName: 'Violin', capName: 'VIOLIN', version: '0', info: [shortNamed(violinStart())] },
]

/** Pieces that only these catalogues hold. */
export const fallbackPieces = trombone.pieces
