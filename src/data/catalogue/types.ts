/** One instrument's row of the instrument list; all values are texts. */
export interface Instrument {
  name: string
  engName: string
  capName: string
  /** Resource version of the instrument's catalogue file. */
  version: string
  /** "1" open, "0" not yet. */
  disableFlag: string
  existHP: string
}

/** Where a piece sits in its picture, and what there is to see and hear of it. Comes with the score store's copies. */
export interface PieceExtras {
  marginTop?: number | string
  zoom?: number | string
  between?: number | string
  iPadmarginTop?: number | string
  iPadzoom?: number | string
  iPadbetween?: number | string
  real_person_image_list?: string[]
  real_person_audio?: string
  real_person_video?: string
}

/** An exam catalogue is a list of these; every id in it equals its position. */
export interface ExamType {
  typeName: string
  /** Second part of every score id; never holds a "-". */
  typeNameEng: string
  /** Exactly one. */
  content: { musicInstrumentName: string; musicInstrument: string; level: ExamLevel[] }[]
}
export interface ExamLevel {
  font: string
  /** Of the level's score files; compared as a number, absent counts 0. */
  version?: number | string
  /** "20201020": a score picture stands beside each score file. The number counts too. */
  scoreVersion?: number | string
  /** Listed, but not to be chosen yet. */
  noshowFlag?: boolean
  trainList: TrainListItem[]
}
/** A group with its pieces in `scaleList`, or a piece itself. */
export interface TrainListItem extends PieceExtras {
  id: string
  name: string
  scaleList?: ScaleListItem[]
}
export interface ScaleListItem extends PieceExtras {
  id: string
  name: string
}

/** What stands behind an entry of the catalogue; its shown name and its score are both made from this record. */
export interface Piece {
  id: string
  name: string
  instrument: string
  /** How hard it is: the grade in its level's title, from 1 to 10. What comes before the first grade counts as 1. */
  level: number
  kind: 'scale' | 'arpeggio' | 'both' | 'study' | 'work'
  /** Tonic of a scale or arpeggio: "C", "Bb", "F#". */
  key?: string
  form?: Form
  octaves?: 1 | 2 | 3 | 4
  /** Double stops in this interval. */
  stops?: 3 | 6 | 8
  /**
   * What is played from each step of the way, as steps above it: a scale in thirds has [0, 2]. Several follow each
   * other, and without any the steps themselves are played.
   */
  figures?: number[][]
  /** The figure moves as it is, by so many semitones, instead of along its scale. */
  moves?: 1 | 2
  /** Of a work: a name from the table of melodies. */
  melody?: string
  /** Of a theme with variations, from 1; the theme itself has none. */
  variation?: number
}

/** The steps of one octave, each as [letters above the tonic, semitones above the tonic]. */
export const FORMS = {
  major: steps('0.0 1.2 2.4 3.5 4.7 5.9 6.11'),
  natural: steps('0.0 1.2 2.3 3.5 4.7 5.8 6.10'),
  harmonic: steps('0.0 1.2 2.3 3.5 4.7 5.8 6.11'),
  /** Upwards; it comes down natural. */
  melodic: steps('0.0 1.2 2.3 3.5 4.7 5.9 6.11'),
  gong: steps('0.0 1.2 2.4 4.7 5.9'),
  shang: steps('0.0 1.2 3.5 4.7 6.10'),
  jue: steps('0.0 2.3 3.5 5.8 6.10'),
  zhi: steps('0.0 1.2 3.5 4.7 5.9'),
  yu: steps('0.0 2.3 3.5 4.7 6.10'),
  wholeTone: steps('0.0 1.2 2.4 3.6 4.8 5.10'),
  diminished: steps('0.0 1.2 2.3 3.5 4.6 5.8 5.9 6.11'),
  blues: steps('0.0 2.3 3.5 4.6 4.7 6.10'),
  chromatic: steps('0.0 0.1 1.2 1.3 2.4 3.5 3.6 4.7 4.8 5.9 5.10 6.11'),
  dominant7: steps('0.0 2.4 4.7 6.10'),
  diminished7: steps('0.0 2.3 4.6 6.9'),
}
export type Form = keyof typeof FORMS

function steps(text: string) {
  return text.split(' ').map((step) => step.split('.').map(Number) as [letters: number, semitones: number])
}
