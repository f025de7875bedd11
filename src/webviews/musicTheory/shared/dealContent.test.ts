import { expect, it } from 'vitest'
import { dealContent } from './dealContent'

it.each([
  ['大三', [['大'], ['三']]],
  ['大四六', [['大'], ['六', '四']]],
  [
    '增四减五',
    [
      ['增', '减'],
      ['四', '五'],
    ],
  ],
  ['', [[''], ['']]],
  ['增三减六四', undefined],
])('splits %s', (label, columns) => {
  expect(dealContent(label)).toEqual(columns)
})
