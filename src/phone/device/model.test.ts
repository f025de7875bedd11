import { expect, it } from 'vitest'
import { isTabletOf, modelOf } from './model'

const apple = 'AppleWebKit/605.1.15 (KHTML, like Gecko)'

it.each([
  [`Mozilla/5.0 (iPhone; CPU iPhone OS 17_5_1 like Mac OS X) ${apple} Version/17.5`, 5, 'iPhone', '17.5.1', true],
  [`Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) ${apple} Version/17.4 Safari/605.1.15`, 5, 'iPad', '17.4', true],
  [`Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) ${apple} Version/17.4 Safari/605.1.15`, 0, 'Android', '', false],
  ['Mozilla/5.0 (Linux; Android 13; M2102J2SC) Chrome/120.0 Mobile', 5, 'M2102J2SC', '13', true],
  ['Mozilla/5.0 (X11; Linux x86_64) Chrome/120.0', 0, 'Android', '', false],
])(
  'knows the phone by what the browser tells: %s, %d touch points',
  (userAgent, maxTouchPoints, name, version, inHand) => {
    expect(modelOf({ userAgent, maxTouchPoints })).toMatchObject({ model: name, osVersion: version, inHand })
  },
)

it.each([
  ['iPad14,1', 390, true],
  ['a phone lying open', 540, true],
  ['ipad', 512, false],
])('%s, %i wide, is a tablet: %s', (model, width, answer) => {
  expect(isTabletOf(model, width)).toBe(answer)
})
