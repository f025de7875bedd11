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
