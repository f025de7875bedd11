import type { PaperQuery, Query } from '../../shared/records'

/** What is to be told apart by ear. Several names with "/" between them count as one. */
export interface Heard {
  content: string
  /** What it is compared with at first. */
  mark: string
  title: string
  /** The figures of a chord, the lower one first. */
  sub?: string
  sup?: string
  /** Relatives have one colour. */
  family: number
}

export type CompareType = 'compareintervaIdentify' | 'comparechordIdentify'

const RELATIVES = ['一八', '二三', '四五', '增减', '六七']
const interval = (content: string, mark: string): Heard => ({
  content,
  mark,
  title: `${content}度`,
  family: RELATIVES.findIndex((names) => names.includes(content[content.includes('/') ? 0 : 1]!)),
})
const intervaList = [
  interval('纯一', '纯八'),
  interval('大二', '小二'),
  interval('小二', '大二'),
  interval('大三', '小三'),
  interval('小三', '大三'),
  interval('纯四', '纯五'),
  interval('纯五', '纯四'),
  interval('增四/减五', '纯四'),
  interval('大六', '小六'),
  interval('小六', '大六'),
  interval('大七', '小七'),
  interval('小七', '大七'),
  interval('纯八', '纯一'),
]

const AUGMENTED = '增三/增六/增四六'
const chord = (content: string, mark: string): Heard => ({
  content,
  mark,
  ...(content.endsWith('四六') ? { title: content.slice(0, -2), sub: '四', sup: '六' } : { title: content }),
  family: '大小减增'.indexOf(content[0]!),
})
const classList = [
  chord('大三', '小三'),
  chord('小三', '大三'),
  chord('减三', '减六'),
  chord('大四六', '小四六'),
  chord('小四六', '大四六'),
  chord('减四六', AUGMENTED),
  chord('大六', '小六'),
  chord('小六', '大六'),
  chord('减六', '减三'),
  chord(AUGMENTED, '减四六'),
]

export const heardOf: Record<CompareType, Heard[]> = {
  compareintervaIdentify: intervaList,
  comparechordIdentify: classList,
}
export const isCompareType = (type?: string): type is CompareType => !!type && type in heardOf

/** How people speak of them: 大三度音程, 大三和弦. */
export const wordsOf = (type: string) =>
  type === 'compareintervaIdentify' ? { kind: '音程', degree: '度' } : { kind: '和弦', degree: '' }

export const ANY = '随机'

/** What the compared quality can be changed to. */
export const choicesBeside = (type: CompareType, asked: string) => [
  ...heardOf[type]
    .filter(({ content }) => content !== asked)
    .map(({ content }) => ({ content, title: content + wordsOf(type).degree })),
  { content: ANY, title: ANY },
]

const namesOf = (quality: string) => (quality.includes('/') ? quality.split('/') : quality)

/** The sounds of both sides, as the question bank knows them. */
export const selectorOf = (asked: string, compared: string): PaperQuery['cnName'] =>
  compared === ANY ? { tag1: namesOf(asked) } : { tag1: namesOf(asked), tag2: namesOf(compared) }

/** A paper that compares what an address names. */
export const comparisonOf = (query: Query): PaperQuery => ({
  type: query.type as CompareType,
  cnName: selectorOf(query.cnName ?? '', query.compareName ?? ''),
  query,
})
