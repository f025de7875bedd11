import type { Family, PaperQuery } from '../../shared/records'

/** The rhythm exercises: what the menu calls them, the titles of their papers, what they are built from. */
const tempoList: { name: string; title: string; typeList: Family[]; linecount: 1 | 2 }[] = [
  { name: '基本节奏型', title: '基本节奏型', typeList: ['tempo'], linecount: 1 },
  { name: '附点节奏型', title: '附点节奏型', typeList: ['tempo', 'tempopoint'], linecount: 1 },
  { name: '切分节奏型', title: '简单切分节奏型', typeList: ['tempo', 'tempocut'], linecount: 1 },
  { name: '休止符节奏型', title: '简单的休止符型', typeList: ['tempo', 'tempohold'], linecount: 1 },
  {
    name: '综合训练',
    title: '节奏综合专项训练',
    typeList: ['tempo', 'tempopoint', 'tempocut', 'tempohold'],
    linecount: 2,
  },
]
export const rhythmNames = tempoList.map(({ name }) => name)
/** The exercise that has all of them. */
export const ALL_RHYTHMS = rhythmNames.indexOf('综合训练')

/** To be written down, or to be found among four lines. */
export function rhythmPaper(index: number, isChoice: boolean): PaperQuery {
  const { typeList, linecount, ...exercise } = tempoList[index]!
  const type = isChoice ? 'listendictatetempochoice' : 'listendictatetempo'
  const title = exercise.title + (isChoice ? '(选择)' : '')
  return {
    type,
    typeInfo: { typeList, title, linecount, up: 2, down: 4, index },
    query: { type, typeList: JSON.stringify(typeList), title, index: `${index}`, lineCount: `${linecount}` },
  }
}
