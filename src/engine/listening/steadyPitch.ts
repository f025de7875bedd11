/** Frames of one vibrato; their mean stands still. */
const SPAN = 9
/** Semitones; a wider step is another note. */
const STEP = 0.6
/** Frames without a note that are silence, and not a breath or a scratch of the bow. */
const REST = 8

/** Turns what is heard in each frame into a reading that one can tune by. */
export class SteadyPitch {
  private recent: number[] = []
  private missing = 0

  /** Takes a MIDI note with its fraction, or less than 1 for none. Answers the reading, 0 for silence, if there is one. */
  next(note: number): number | undefined {
    if (note < 1) return this.miss()
    this.missing = 0
    if (this.recent.length && Math.abs(note - this.mean()) > STEP) this.recent = []
    this.recent.push(note)
    if (this.recent.length > SPAN) this.recent.shift()
    // the first frame of an attack may be an octave off
    return this.recent.length > 1 ? this.mean() : undefined
  }

  private miss() {
    if (++this.missing < REST) return
    this.recent = []
    return 0
  }

  private mean() {
    return this.recent.reduce((sum, note) => sum + note, 0) / this.recent.length
  }
}
