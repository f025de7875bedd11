/*
 * Checks the board that everybody in a room shares, through the messages it says and hears. What
 * one board says is collected in `said`, or passed straight to a second board, to see that both
 * come to show the same.
 */
import { expect, it, vi } from 'vitest'
import type { Said } from '@/data/rooms'
import { useBoard } from './board'

const image = (src: string) => ({ src, width: 600, height: 800 })

it('takes a new list while the room is open: nobody loses the page, and what is drawn stays on it', () => {
  const said: Said[] = []
  const board = useBoard((data) => said.push(data))
  board.load({ images: [image('a')], page: 'a', board: [] })
  const line = board.begin('#000')
  line.to(0.1, 0.2)
  line.end()
  // `end` only sends what is waiting, so the same line can go on. `at` counts the numbers sent
  // before, not the points: one point makes it 2.
  line.to(0.3, 0.4)
  line.end()
  expect(said).toMatchObject([{ stroke: { points: [0.1, 0.2], at: 0 } }, { stroke: { points: [0.3, 0.4], at: 2 } }])
  // sent again after a broken line
  for (const data of said) board.heard(data)
  expect(board.strokes.value.map(({ points }) => points)).toEqual([[0.1, 0.2, 0.3, 0.4]])

  // The turned picture still counts as page `a`. It is found at 2, after the blank sheet and the
  // new picture, and brings its new width.
  board.renew([image('new'), { src: 'a/rotate,90', width: 800, height: 600 }])
  expect([board.at.value, board.sheet.value.width, board.strokes.value.length]).toEqual([2, 800, 1])
  // Page `a` is gone from the list, so the board falls back to its first sheet, the blank one.
  board.renew([image('new')])
  expect([board.at.value, board.sheet.value.src]).toEqual([0, ''])
})

it('a line ends when somebody turns the page under it', () => {
  const said: Said[] = []
  const board = useBoard((data) => said.push(data))
  board.load({ images: [image('a')], page: 'a', board: [] })
  const line = board.begin('#000')
  line.to(0.1, 0.2)
  // Coming back to `a` doesn't revive the line: once it has met another page, it stays over.
  for (const page of ['', 'a']) {
    board.heard({ page })
    line.to(0.9, 0.9)
  }
  line.end()
  expect(said).toMatchObject([{ stroke: { page: 'a', points: [0.1, 0.2] } }])
})

it('gives a page the proportions of its picture, whatever the list says', () => {
  const board = useBoard(() => {})
  board.load({ images: [image('a')], page: 'a', board: [] })
  board.measured('a', { naturalWidth: 300, naturalHeight: 200 } as HTMLImageElement)
  expect(board.sheet.value).toMatchObject({ width: 300, height: 200 })
})

it('a finger that comes before the second one draws nothing, and a long line outlives it', () => {
  vi.useFakeTimers()
  const others = useBoard(() => {})
  const board = useBoard((data) => others.heard(data))
  const drawn = () => [board, others].map(({ strokes }) => strokes.value.map(({ points }) => points.length))
  // Ten points within 100 ms are taken back, also from the others, who got a part of them after 50
  // ms. Over 1000 ms the line is past the 300 ms limit and keeps its ten points, which are 20
  // numbers.
  for (const ms of [100, 1000]) {
    const line = board.begin('#000')
    for (let i = 0; i < 10; i++) {
      line.to(0.1, i / 10)
      vi.advanceTimersByTime(ms / 10)
    }
    line.slip()
  }
  expect(drawn()).toEqual([[20], [20]])
  board.clear()
  expect(drawn()).toEqual([[], []])
  vi.useRealTimers()
})
