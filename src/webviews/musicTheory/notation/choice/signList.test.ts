/*
 * Checks that a signature gives one of its two keys as the answer, that this key leads back to it,
 * and how the stave spells its major key.
 */
import { expect, it } from 'vitest'
import { keyAnswered, signOf, staveKeyOf } from './signList'

it.each([
  ['G_e', 'e', 'e', 'G'],
  ['D_b', 'bB', 'D', 'D'],
  ['bB_g', 'bB', 'bB', 'Bb'],
  ['A_#f', '#f', '#f', 'A'],
])('%s answers %s with %s, and comes back', (sign, expected, answer, staveKey) => {
  expect(keyAnswered(sign, expected)).toBe(answer)
  expect(signOf(answer)).toBe(sign)
  expect(staveKeyOf(sign)).toBe(staveKey)
})
