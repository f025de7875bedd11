import { midiOf, type Pitch } from '../pitch'
import { type Bar, fullBar, lengthOf, type Metre, type Note } from '../sheet'

/** What a level plays mostly, in whole notes. */
export const noteValue = (level: number) => (level <= 3 ? 1 / 4 : level <= 7 ? 1 / 8 : 1 / 16)

/** The pitch in the first octave from a MIDI number up. */
export function atLeast(pitch: Pitch, midi: number): Pitch {
  const octaves = Math.ceil((midi - midiOf(pitch)) / 12)
  return { ...pitch, letter: pitch.letter + 7 * octaves }
}

export function toBars(notes: Note[], metre: Metre): Bar[] {
  const bars: Bar[] = []
  for (const note of notes) {
    const bar = bars.at(-1)
    if (bar && lengthOf(bar.staves[0]!) < fullBar(metre)) bar.staves[0]!.push(note)
    else bars.push({ staves: [[note]] })
  }
  return bars
}
