import type { Media, Remark } from './backend'
import { formatNumber } from './dates'

/** What a teacher can say about a recording. Rows hold the tags as they stand here. */
export const COMMENT_LIST = [
  { type: 'intonation', title: '音准', tags: ['偏高', '偏低', '错音'] },
  { type: 'rhythm', title: '节奏', tags: ['偏快', '偏慢', '不稳', '混乱'] },
  { type: 'noteDuration', title: '音符时值', tags: ['过长', '过短'] },
  { type: 'expressMark', title: '表情记号', tags: ['太强', '太弱', '不够强', '不够弱'] },
  { type: 'resolveWay', title: '解决方法', tags: ['唱乐谱', '放慢速度', '要用节拍器', '要用校音器'] },
]

export const COMMENT_TYPE_TITLE: Record<string, string | undefined> = Object.fromEntries(
  COMMENT_LIST.map(({ type, title }) => [type, title]),
)

const lastTwo = (value: number) => formatNumber(Math.floor(value)).slice(-2)

/** Two characters each. `minus` counts all minutes, not those within the hour. */
export const forMatTime = (seconds: number) => ({
  seconds: lastTwo(seconds % 60),
  minus: lastTwo(seconds / 60),
  hours: lastTwo(seconds / 3600),
})

/** Of a chosen tag. */
export const COMMENT_TYPE_COLOR: Record<string, string | undefined> = {
  intonation: '#fff8d2',
  rhythm: '#ffe2e1',
  noteDuration: '#ffdaeb',
  expressMark: '#eaf9d1',
  resolveWay: '#d3e8ff',
}

/** A moment of a film as remarks show and hold it: 65 seconds are 01′05″. */
export function stampOf(seconds: number) {
  const { minus, seconds: rest } = forMatTime(seconds)
  return `${minus}′${rest}″`
}
/** The same while a remark is written: 01'05''. */
export function clockOf(seconds: number) {
  const { minus, seconds: rest } = forMatTime(seconds)
  return `${minus}'${rest}''`
}

/** What a remark says about one moment of the film, or, without a `time`, about all of it. */
export interface Said {
  time?: number
  groups: { title: string; tags: string[] }[]
  text: string
}

/** A remark reads the same whether it was written as entries or as one text with stamps and tags in it. */
export const saidIn = ({ text, totalComment = '' }: Remark): Said[] => [
  ...text.map(({ time, result, customComment }) => ({
    time,
    groups: result
      .filter(({ tags }) => tags.length)
      .map(({ type, tags }) => ({ title: COMMENT_TYPE_TITLE[type] ?? '', tags })),
    text: customComment,
  })),
  ...saidInText(totalComment),
]

const TITLES = COMMENT_LIST.map(({ title }) => title).join('|')
/** 音准:偏高,节奏:偏快,不稳, */
const TAGS = new RegExp(`(?:(?:${TITLES}):(?:[^:,]+,)+)+$`)
const GROUP = new RegExp(`(${TITLES}):((?:[^:,]+,)+)`, 'g')

function saidInText(remark: string): Said[] {
  const said: Said[] = [{ groups: [], text: '' }]
  for (const line of remark.split(/\r?\n/)) {
    const [stamp = '', minutes, seconds] = /^(\d\d)′(\d\d)″:/.exec(line) ?? []
    if (stamp) said.push({ time: Number(minutes) * 60 + Number(seconds), groups: [], text: '' })
    const one = said.at(-1)!
    const words = line.slice(stamp.length)
    const [tags = ''] = TAGS.exec(words) ?? []
    for (const [, title = '', list = ''] of tags.matchAll(GROUP))
      one.groups.push({ title, tags: list.split(',').filter(Boolean) })
    one.text += `${words.slice(0, words.length - tags.length)}\n`
  }
  // whoever pauses and goes on has said nothing there
  return said.map((one) => ({ ...one, text: one.text.trim() })).filter(({ groups, text }) => groups.length || text)
}

/** The voice notes of a remark, which holds one or a list. */
export const clipsOf = ({ audio = [] }: Remark): Media[] =>
  [audio]
    .flat()
    .filter(({ url }) => url)
    .map(({ url, time }) => ({ url, duration: time }))
