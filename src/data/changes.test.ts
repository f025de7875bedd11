/*
 * Checks that both helpers remember an earlier try besides the starting state, so that going back
 * to the start is still written out.
 */
import { expect, it } from 'vitest'
import { changesSince, exchangeSince } from './changes'

const person = (objectId: string) => ({ objectId, nickName: objectId, avatarUrl: '' })

it('writes what was changed, and what is taken back after a try that may be stored', () => {
  const changes = changesSince({ date: '2027-01-04', time: '16:00' })
  expect(changes({ date: '2027-01-04', time: '17:00' })).toEqual({ time: '17:00' })
  expect(changes({ date: '2027-01-04', time: '16:00' })).toEqual({ time: '16:00' })

  const exchange = exchangeSince(['a', 'b'].map(person))
  expect(exchange([person('b'), person('c')])).toEqual({ came: [person('c')], went: ['a'] })
  // "a" counts as come although it was there at the start; "b", in every list, is not mentioned.
  expect(exchange([person('a'), person('b')])).toEqual({ came: [person('a')], went: ['c'] })
})
