import type { Plugin } from 'vite'

/** Browsers of before 2023 don't have these calls, and modules use them while they load. */
export const GIVE_ARRAYS = `
{
  const { reverse, sort, splice } = Array.prototype
  const replace = function (place, value) {
    splice.call(this, place, 1, value)
  }
  const changes = { with: replace, toReversed: reverse, toSorted: sort, toSpliced: splice }
  for (const [name, change] of Object.entries(changes).filter(([name]) => !(name in Array.prototype)))
    Object.defineProperty(Array.prototype, name, {
      value(...given) {
        const copy = [...this]
        change.apply(copy, given)
        return copy
      },
    })
}`

/** Every page gets them; modules run later than any other script. */
export const arrays = (): Plugin => ({
  name: 'arrays',
  transformIndexHtml: () => [{ tag: 'script', children: GIVE_ARRAYS, injectTo: 'head' }],
})
