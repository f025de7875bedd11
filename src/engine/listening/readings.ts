import type { FollowPitchDetect } from './followPitchDetect'
import { SteadyPitch } from './steadyPitch'

/**
 * Makes readings that one can tune by of what a note tracker tells: MIDI notes with a fraction, 0 for silence. The answer
 * is to be called after each frame, of which the tracker may tell several things, or nothing, as in noise.
 */
export function readNotes(tracker: FollowPitchDetect, tell: (reading: number) => void): () => void {
  const steady = new SteadyPitch()
  let heard = 0
  tracker.RegisterOneEvent(0, (note) => (heard = note), 3)
  return () => {
    const reading = steady.next(heard)
    heard = 0
    if (reading !== undefined) tell(reading)
  }
}
