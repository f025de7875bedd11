import type { TakeScore } from '../../../src/engine/judging/takes'

/** What makes a home harder for the judge than an ordinary room. */
export interface Home {
  /** The one instrument that is tried there. */
  instrument?: string
  /** Its strings ring on until the end of the bar. */
  hasPedal?: true
  /** At a piano the other hand, which isn't judged, plays its part along. */
  hasBothHands?: true
  /** Instruments as no soundfont has them. */
  isMade?: true
  /** Every fourth note is a rest instead. */
  hasRests?: true
  /** What else sounds, and how many dB softer than the playing. */
  beside?: { sound: 'talk' | 'pupil' | 'fan' | 'television' | 'loudspeaker with the piece'; softer: number }
  /** Seconds in which an echo dies away, and how many dB softer than the sound it is. */
  room?: { dying: number; below: number }
  /** What the phone does to the sound, though it is asked not to. */
  microphone?: 'automatic gain' | 'noise suppression'
  /** By how many beats the pupil is late all the time. */
  lag?: number
  /** By how many beats the pupil has fallen behind at the end. */
  drift?: number
  /**
   * What the pupil does by mistake, and goes on from there: so many times, after every so many notes, or at one `place`
   * from 0 to 1.
   */
  slips?: { kind: Slip; times?: number; every?: number; place?: number }
  /** Leaves out all repeats, of a piece that has some. */
  playsOnce?: true
  /** How many times as long as written everything takes. */
  pace?: number
  /** What the pupil reads for what is written. */
  reads?: 'another clef' | 'another octave' | 'a semitone higher' | 'one string'
  /** By how many dB every second note is softer. */
  softer?: number
  /** Seconds of music in a take. */
  seconds?: number
  /** Songs that beginners know, in place of the app's own pieces. */
  hasSongs?: true
  /** Only pieces in which two strings sound at once. */
  hasStops?: true
  /** The clicks sound in a headset alone: the phone doesn't hear them, and the pupil hears them as much later. */
  headset?: number
  /** How many times as long as usual everything takes, and by how many dB a second a note dies away. */
  long?: { times: number; dying: number }
  /** How far notes begin and stay too low, in semitones. */
  flat?: { from: number; to: number }
}

export type Slip =
  /** Any of what beginners do, again and again. */
  | 'stumbles'
  | 'a correction'
  | 'a hesitation'
  | 'some notes again'
  | 'a hard bar'
  | 'a bar of rest'
  | 'a bar again'
  | 'a bar left out'
  | 'a line left out'
  | 'all again'
  | 'a note twice'
  | 'a beat of hesitation'
  | 'a breath'
  | 'a late start'
  /** Where one is long enough. */
  | 'another note in a long one'

export const HOMES: Record<string, Home> = {
  'a quiet home, with rests': { hasRests: true },
  'talk, 20 dB softer': { hasRests: true, beside: { sound: 'talk', softer: 20 } },
  'talk, 15 dB softer': { hasRests: true, beside: { sound: 'talk', softer: 15 } },
  'a pupil behind the wall, 20 dB softer': { hasRests: true, beside: { sound: 'pupil', softer: 20 } },
  'a pupil behind the wall, 15 dB softer': { hasRests: true, beside: { sound: 'pupil', softer: 15 } },
  'a fan, 15 dB softer': { hasRests: true, beside: { sound: 'fan', softer: 15 } },
  'a television, 15 dB softer': { hasRests: true, beside: { sound: 'television', softer: 15 } },
  'the piece from a loudspeaker, as loud': { beside: { sound: 'loudspeaker with the piece', softer: 0 } },
  'the piece from a loudspeaker, 20 dB softer': { beside: { sound: 'loudspeaker with the piece', softer: 20 } },
  'a stairwell': { room: { dying: 1.2, below: 3 } },
  'automatic gain': { hasRests: true, microphone: 'automatic gain' },
  'noise suppression': { hasRests: true, microphone: 'noise suppression' },
  'instruments of no soundfont': { isMade: true },
  'a third of a beat late': { lag: 1 / 3 },
  'falls behind': { drift: 0.4 },
  hurries: { drift: -0.3 },
  'stops for a bar': { slips: { kind: 'a bar of rest', times: 1 } },
  'repeats a bar': { slips: { kind: 'a bar again', times: 1 } },
  'leaves out a bar': { slips: { kind: 'a bar left out', times: 1 } },
  'skips a line': { seconds: 40, slips: { kind: 'a line left out', times: 1 } },
  'begins again from the top': { seconds: 20, slips: { kind: 'all again', times: 1 } },
  'plays no repeats': { seconds: 45, playsOnce: true },
  'plays a note twice': { slips: { kind: 'a note twice', times: 1 } },
  'hesitates for a beat': { slips: { kind: 'a beat of hesitation', times: 1 } },
  'comes in two beats late': { slips: { kind: 'a late start', times: 1 } },
  'plays three notes twice': { seconds: 30, slips: { kind: 'a note twice', times: 3 } },
  'hesitates four times': { seconds: 30, slips: { kind: 'a beat of hesitation', times: 4 } },
  'a breath after every eight notes': { seconds: 30, slips: { kind: 'a beat of hesitation', every: 8 } },
  'a short breath after every eight notes': { seconds: 30, slips: { kind: 'a breath', every: 8 } },
  'stumbles after every six notes': { seconds: 24, slips: { kind: 'stumbles', every: 6 } },
  'the same, a third slower': { seconds: 24, pace: 1.33, slips: { kind: 'stumbles', every: 6 } },
  'stumbles in a song': { hasSongs: true, seconds: 26, slips: { kind: 'stumbles', every: 5 } },
  'begins a song again and again': { hasSongs: true, seconds: 20, slips: { kind: 'all again', every: 8 } },
  'plays a hard bar more slowly': { seconds: 24, slips: { kind: 'a hard bar', times: 1 } },
  'leaves out a bar near the end': { seconds: 20, slips: { kind: 'a bar left out', place: 0.75 } },
  'half as slow again': { seconds: 20, pace: 1.5 },
  'a tenth slower all the time': { seconds: 30, pace: 1.1 },
  'a tenth quicker all the time': { seconds: 30, pace: 0.9 },
  'soft short notes after loud ones': { softer: 12 },
  'reads another clef': { reads: 'another clef' },
  'plays in another octave': { reads: 'another octave' },
  'two strings at once': { instrument: 'Violin', hasStops: true },
  'two strings at once, a semitone off': { instrument: 'Violin', hasStops: true, reads: 'a semitone higher' },
  'one string of two': { instrument: 'Violin', hasStops: true, reads: 'one string' },
  'a headset': { headset: 0.15 },
  'a headset, and talk': { headset: 0.15, beside: { sound: 'talk', softer: 10 } },
  'long notes that die away': { long: { times: 3, dying: 30 } },
  'slides up and stays flat': { flat: { from: 0.8, to: 0.25 } },
  'a piano with its pedal': { instrument: 'Piano', hasPedal: true },
  'a piano with both hands and its pedal': { instrument: 'Piano', hasPedal: true, hasBothHands: true },
  'the same pedal, a third slower': { instrument: 'Piano', hasPedal: true, pace: 1.33 },
  'slips to another key in a long note': {
    instrument: 'Piano',
    seconds: 20,
    slips: { kind: 'another note in a long one', every: 3 },
  },
  'leaves out a bar at a piano': { instrument: 'Piano', slips: { kind: 'a bar left out', times: 1 } },
}

/** A rest wherever nothing is tied to what was there. */
export function withRests(score: TakeScore, isTied: (stepNo: number) => boolean): TakeScore {
  const stepQueue = score.stepQueue.map((step, i) => {
    if (i % 4 < 3 || isTied(step.stepNo) || isTied(step.stepNo + 1)) return step
    return { ...step, notes: [{ ...step.notes[0]!, halfTone: 0 }] }
  })
  return { ...score, stepQueue }
}
