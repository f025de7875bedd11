/** How far the finger may jump between two moves. Further is a slip across the middle. */
const JUMP = 150
/** Beside 12 o'clock, where the dial ends and begins. */
const ZONE = 20

/**
 * The step of a dial when the finger is at `angle` degrees, clockwise from 12 o'clock. It stays at its end when the
 * finger goes on across 12 o'clock.
 */
export function dialStep(step: number, angle: number, steps: number): number {
  const knob = (360 * step) / steps
  if (Math.abs(angle - knob) < JUMP) return Math.round((angle * steps) / 360)
  if (knob > 360 - ZONE && angle < ZONE) return steps
  if (angle > 360 - ZONE && knob < ZONE) return 0
  return step
}
