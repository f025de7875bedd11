import { expect, it } from 'vitest'
import { takesOf } from './takes'

it.each(['', 'no list', '{"mode":"EVALUATION"}', 'null', '[null]', null])('finds no take in %j', (text) => {
  expect(takesOf(text)).toEqual([])
})
