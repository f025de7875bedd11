import { expect, it, vi } from 'vitest'
import { limitOf, placeOf } from './limits'

it.each([
  ['192.0.2.7', '192.0.2.7'],
  ['::ffff:192.0.2.7', '192.0.2.7'],
  ['2001:db8:1:2:3:4:5:6', '2001:db8:1:0'],
  ['2001:db8:1:1fe:3:4:5:6', '2001:db8:1:1'],
  ['2001:db8::6', '2001:db8:0:0'],
  ['::1', '0:0:0:0'],
])('counts %s as %s', (ip, place) => expect(placeOf(ip)).toBe(place))

it('forgets after its time, so that nobody is locked out for good', () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const tries = limitOf(2, 1000)
  for (const who of ['one', 'one', 'other']) tries.add(who)
  expect(['one', 'other'].map(tries.isReached)).toEqual([true, false])
  vi.advanceTimersByTime(1000)
  expect(tries.isReached('one')).toBe(false)
  vi.useRealTimers()
})
