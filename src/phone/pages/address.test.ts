/*
 * Checks how `findRoute` resolves a route text from the page in front, and what becomes of the
 * query on its way to the page.
 */
import { expect, it } from 'vitest'
import { findRoute } from './address'

const routes = ['pages/a/list/list', 'pages/a/detail/detail', 'pages/b/b'].map((route) => ({ route }))

it.each([
  ['/pages/b/b', 'pages/b/b'],
  ['pages/b/b', 'pages/b/b'],
  ['../detail/detail', 'pages/a/detail/detail'],
  ['./list?x=/../..', 'pages/a/list/list'],
  ['/pages/nowhere', undefined],
  ['../../../../b/b', undefined],
])('finds "%s" from a neighbour', (text, route) => {
  // From `pages/a/list/list` the last part is dropped first, so `../detail/detail` leads to
  // `pages/a/detail/detail`. Four times `..` empties the path, and the `b/b` that remains is no
  // route.
  expect(findRoute(routes, text, {}, 'pages/a/list/list')?.route.route).toBe(route)
})

it.each([
  ['texts of an address are decoded once', '?name=%E5%B0%8F%E9%9B%A8&twice=%2525', {}, { name: '小雨', twice: '%25' }],
  [
    'what was never encoded stands for itself',
    '?rate=100%&url=a?b=c&flag&&',
    {},
    { rate: '100%', url: 'a?b=c', flag: '' },
  ],
  [
    'values arrive as they are',
    '',
    { a: '100%', b: '%20&=?#+ 小', c: '{"d":1}' },
    { a: '100%', b: '%20&=?#+ 小', c: '{"d":1}' },
  ],
  ['all arrive as texts, the absent not at all', '?a=1', { a: 2, b: false, c: undefined }, { a: '2', b: 'false' }],
])('%s', (_case, text, query, received) => {
  expect(findRoute(routes, '/pages/b/b' + text, query)?.query).toEqual(received)
})
