/*
 * Checks single moves of the finger on a dial of 150 steps.
 */
import { expect, it } from 'vitest'
import { dialStep } from './dial'

// 30 to 180: 2.4 degrees a step
it.each([
  ["3 o'clock", 37, 90, 38],
  ['a little further', 38, 92, 38],
  ["on across 12 o'clock", 146, 10, 150],
  ['still further', 150, 40, 150],
  ["back across 12 o'clock", 2, 350, 0],
  ['still further back', 0, 320, 0],
  ['a slip across the middle', 10, 174, 10],
  ['just no slip', 10, 173, 72],
  ["12 o'clock from the left", 146, 359.9, 150],
])('%s', (_case, step, angle, expected) => {
  // Step 10 has its knob at 24 degrees: 174 is 150 away and ignored, 173 gives 72.
  expect(dialStep(step, angle, 150)).toBe(expected)
})
