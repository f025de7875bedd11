import { expect, it } from 'vitest'
import type { Remark } from './backend'
import { clipsOf, COMMENT_LIST, stampOf, saidIn } from './remarks'

const entry = (time: number, chosen: Record<string, string[]>, customComment = '') => ({
  time,
  result: COMMENT_LIST.map(({ type }) => ({ type, tags: chosen[type] ?? [] })),
  customComment,
})
const entries: Remark = {
  text: [
    entry(12, { intonation: ['偏高'], rhythm: ['偏快', '不稳'] }),
    entry(75, { resolveWay: ['唱乐谱'] }, '慢一点\n再来'),
    entry(80, {}, '很好'),
  ],
  audio: [{ url: 'a', time: 6 }],
}
const oneText = (totalComment: string): Remark => ({ text: [], audio: { url: 'a', time: 6 }, totalComment })

it.each([
  ['as it is written', '00′12″:音准:偏高,节奏:偏快,不稳,\r\n01′15″:慢一点\r\n再来解决方法:唱乐谱,\r\n\r\n01′20″:很好'],
  [
    'with pauses at which nothing was said',
    '00′12″:\r\n音准:偏高,节奏:偏快,不稳,\r\n00′20″:\r\n01′15″:慢一点\n再来\n解决方法:唱乐谱,\n01′20″:很好\r\n',
  ],
])('a remark reads the same from both editors, %s', (_case, text) => {
  expect(saidIn(oneText(text))).toEqual(saidIn(entries))
  expect(clipsOf(oneText(text))).toEqual(clipsOf(entries))
})

it.each(['整体: 很好, 加油', '音准:', '12′3″:这里', '音准:偏高'])('%s is only a text', (text) =>
  expect(saidIn(oneText(text))).toEqual([{ groups: [], text }]),
)

it('moments are minutes and seconds of two digits', () =>
  expect([0, 12.9, 65, 3599].map(stampOf)).toEqual(['00′00″', '00′12″', '01′05″', '59′59″']))
