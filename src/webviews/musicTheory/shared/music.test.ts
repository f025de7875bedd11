import { expect, it } from 'vitest'
import { intervalName, parseNoteName, signature, signsOf } from './music'

it.each([
  ['C F G D A E B #F #C', [0, -1, 1, 2, 3, 4, 5, 6, 7]],
  ['bB bE bA bD bG bC', [-2, -3, -4, -5, -6, -7]],
  ['a b bb ba #f #a', [0, 2, -5, -7, 3, 7]],
  ['Bb Cb F# Am Bm Bbm F#m Abm', [-2, -7, 6, 0, 2, -5, 3, -7]],
])('counts the signs of %s', (keys, signs) => {
  expect(keys.split(' ').map(signsOf)).toEqual(signs)
})

it('names the signs of a signature', () => {
  expect([signature(2), signature(-2), signature(0)]).toEqual([{ F: '#', C: '#' }, { B: 'b', E: 'b' }, {}])
})

it.each([
  ['C4 C4', '纯一'],
  ['E4 F4', '小二'],
  ['#F4 bG4', '减二'],
  ['bB3 #C4', '增二'],
  ['F4 B4', '增四'],
  ['B3 F4', '减五'],
  ['bE4 bB4', '纯五'],
  ['#G3 G4', '减八'],
])('names %s', (notes, name) => {
  const [low, high] = notes.split(' ').map(parseNoteName)
  expect(intervalName(low!, high!)).toBe(name)
})
