/*
 * Checks both directions between a key and the answer it gives: a shared key gives the expected
 * name if it holds it, else its fallback, and from either the same key is found again.
 */
import { expect, it } from 'vitest'
import type { TypeCode } from '../../shared/codes'
import { qualityAnswered, heardKeys, keyOf } from './heardKeys'

it.each<[TypeCode, key: string, expected: string, answer: string]>([
  ['listenchordIdentify', '增三_增六_增四六', '增六', '增六'],
  ['listenchordIdentify', '增三_增六_增四六', '大三', '增三'],
  ['listenchordIdentify', '大六', '大四六', '大六'],
  ['listenintervaIdentify', '增四减五', '减五', '减五'],
  ['listenintervaIdentify', '增四减五', '小三', '增四减五'],
  ['listenintervaIdentify', '', '小三', ''],
])('%s: %s answers %s with %s, and comes back', (type, key, expected, answer) => {
  expect(qualityAnswered(key, expected)).toBe(answer)
  expect(keyOf(heardKeys(type).keys, answer)).toBe(key)
})
