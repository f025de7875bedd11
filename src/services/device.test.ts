import { expect, it } from 'vitest'
import { deviceTypeOf } from './device'

it.each([
  ['iPad14,1', 390, 'iPad'],
  ['a phone lying open', 540, 'iPad'],
  ['ipad', 512, 'phone'],
])('%s, %i wide, is treated as %s', (model, screenWidth, type) => {
  expect(deviceTypeOf({ model, screenWidth })).toBe(type)
})
