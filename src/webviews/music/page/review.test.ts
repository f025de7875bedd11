import { expect, it, vi } from 'vitest'
import type { NoteEvent, TakeResult } from '@/engine/judging/takes'
import { Review } from './review'
import type { Studio } from './studio'

it('marks what one hand played under its own notes, though the other plays between them', () => {
  const drawEventChainItem = vi.fn()
  const studio = { player: { mirkScoreUI: { drawEventChainItem } } } as unknown as Studio
  const review = new Review(studio, {} as never, {} as never)
  review.take = { stepQueue: [4, 6, 8, 11].map((stepNo) => ({ stepNo })) } as TakeResult
  review.heard = [-0.2, 0, 1, 2.5, 3].map((startStepIndex) => ({ startStepIndex }) as NoteEvent)
  review.showHeard()
  expect(drawEventChainItem.mock.calls.map(([, position]) => position)).toEqual([4, 6, 9.5, 11])
})
