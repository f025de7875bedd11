import { runInNewContext } from 'node:vm'
import { expect, it } from 'vitest'
import { GIVE_ARRAYS } from './arrays'

const CALLS = `(() => {
  const list = [3, 1, 2]
  const changed = [
    list.with(1, 9), list.with(-1, 9), list.toReversed(), list.toSorted(), list.toSorted((a, b) => b - a),
    list.toSpliced(1, 1), list.toSpliced(0, 0, 7, 8), list.toSpliced(1),
  ]
  return JSON.stringify([list, ...changed, Object.keys(Array.prototype)])
})()`

it('gives an older browser what its arrays lack', () => {
  const takeAway = `for (const name of ['with', 'toReversed', 'toSorted', 'toSpliced']) delete Array.prototype[name]`
  expect(runInNewContext(`${takeAway}\n${GIVE_ARRAYS}\n${CALLS}`)).toBe(runInNewContext(CALLS))
})
