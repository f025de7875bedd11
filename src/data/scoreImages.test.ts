import { expect, it } from 'vitest'
import { pageOf } from './scoreImages'

it('is one page of music however its picture is stored or turned', () => {
  const page = 'https://media.example/a.jpg'
  const upright = `${page}?x-oss-process=image/auto-orient,1`
  const all = [page, upright, `${page}/rotate,90`, `${upright}/rotate,270`]
  expect(all.map(pageOf)).toEqual(all.map(() => page))
})
