import { expect, it } from 'vitest'
import { candidates } from './candidates'

it('offers the people of the course as the lesson names them, and the lesson’s own when the course has fewer', () => {
  const person = (objectId: string, nickName = objectId) => ({ objectId, nickName, avatarUrl: '' })
  const names = (...lists: Parameters<typeof candidates>) => candidates(...lists).map(({ nickName }) => nickName)
  expect(names([person('b'), person('a')], [person('b', 'B')])).toEqual(['B', 'a'])
  expect(names([person('a')], [person('c'), person('b')])).toEqual(['b', 'c'])
  // has booked without being on the list of the course
  expect(names([person('a'), person('b')], [person('c')])).toEqual(['a', 'b', 'c'])
  expect(names()).toEqual([])
})
