import { nameOf, type Spelled } from '../music'
import { isPlain, isReadable, NOTES } from './notes'
import { stack } from './steps'

/** An interval or a chord on a certain note. */
export interface Quality {
  /** "大三" */
  cnName: string
  /** A paper takes as much of one group as of the next. */
  group: string
  /** The lowest first. */
  notes: string[]
}

/** Every readable place of a quality, which is given by the intervals above its lowest note. */
export const placesOf = (cnName: string, intervals: string, group: string): Quality[] =>
  NOTES.map((lowest) => stack(lowest, intervals))
    .filter((notes): notes is Spelled[] => notes.every((note) => note && isPlain(note) && isReadable(note)))
    .map((notes) => ({ cnName, group, notes: notes.map(nameOf) }))
