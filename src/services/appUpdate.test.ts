import { expect, it } from 'vitest'
import { isNewer } from './appUpdate'

it.each([
  ['1.10.0', '1.9.12', true],
  ['2.0', '2.0.0', false],
  ['1.2.94', '1.2.94', false],
])('%s is newer than %s: %s', (latest, installed, expected) => {
  expect(isNewer(latest, installed)).toBe(expected)
})
