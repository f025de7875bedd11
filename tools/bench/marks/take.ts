import { compose } from '../../../server/scores/compose/compose'
import type { Picture } from '../../../server/scores/engrave/picture'
import { infoOf } from '../../../server/scores/info'
import { catalogues } from '../../../src/data/catalogue/pieces'
import { playerOf } from '../../../src/engine/judging/fakes'
import { takeScore } from '../../../src/engine/judging/takeScore'
import type { TakeScore } from '../../../src/engine/judging/takes'
import { TICKS_PER_WHOLE_NOTE } from '../../../src/engine/score/model'
import { Chance } from './chance'
import { type Home, withRests } from './homes'
import { type Asked, askedOf, type Sounding } from './notes'
import type { Orchestra } from './orchestra'
import { perform } from './pupil'
import { asWritten, type Clicks, record } from './recording'
import { withoutRepeats } from './slips'
import { songFor } from './songs'

/** How far a note may be off at each exam level, in beats and in semitones. */
const LEVELS = [0.5, 0.4, 0.3]
/** Seconds of music in a take. */
const LONGEST = 12

export interface MadeTake {
  score: TakeScore
  tolerance: number
  steps: Asked[]
  sound: Float32Array
}

/** Any piece at any tempo, by a beginner, in an ordinary room or worse. */
export async function makeTake(
  instrument: string,
  seed: number,
  orchestra: Orchestra,
  clicks: Clicks,
  home: Home = {},
): Promise<MadeTake> {
  const chance = new Chance(seed)
  let passage = await passageOf(instrument, home, chance)
  while (home.playsOnce && !passage.score.repeats) passage = await passageOf(instrument, home, chance)
  const { score, steps, beats, otherHand } = passage
  const beat = score.durationPerBeat
  // who lags or is flat gets the level that allows it
  const tolerance = home.lag || home.drift || home.headset || home.flat ? LEVELS[0]! : chance.oneOf(LEVELS)
  const isPiano = instrument === 'Piano'
  const all = perform(steps, { margin: tolerance * beat, tolerance, isPiano }, chance, home, otherHand)
  const played = home.playsOnce ? withoutRepeats(all, steps, score.repeats!) : all
  const notes = home.hasPedal ? withPedal(played, beats * beat) : played
  const sound = record({ notes, steps, beat, beats }, orchestra, clicks, home, chance)
  return { score, tolerance, steps, sound }
}

const box = { get: () => ({ x: 0, y: 0, width: 1, height: 1 }) } as unknown as Picture['notes']
const picture = { width: 100, height: 100, bars: box, notes: box, svg: '' }

/** Some seconds of a piece, from the beginning of a bar. */
async function passageOf(instrument: string, home: Home, chance: Chance) {
  const { hasRests, hasBothHands, long, hasStops, hasSongs, seconds = LONGEST } = home
  const info = hasSongs
    ? songFor(instrument, chance)
    : infoOf(compose(pieceFor(instrument, chance, hasStops))!, picture)
  const player = await playerOf(info, { instrument, bpm: Math.round(chance.between(50, 160) / (long?.times ?? 1)) })
  const { stepQueue, playMeasureInfo } = player.scoreInfo!
  const bars = playMeasureInfo.flatMap(({ startStep }) => startStep?.stepNo ?? [])
  const start = bars[Math.floor(chance.between(0, bars.length / 2))]!

  // a piano is judged by one hand at a time, and a song has only one
  const hands = ['left', 'right'] as const
  const hand = instrument !== 'Piano' ? undefined : hasSongs ? 'right' : chance.oneOf(hands)
  const rest = takeScore(player, { start, hand })
  const ticks = (seconds / rest.wholeNoteDuration) * TICKS_PER_WHOLE_NOTE
  const last = rest.stepQueue.findLast(({ tick }) => tick - rest.stepQueue[0]!.tick < ticks)!
  const isTied = (stepNo: number) =>
    Boolean(stepQueue.steps[stepNo]?.notes.find((note) => !hand || note.hand === hand)?.tiedTo)
  const written = takeScore(player, { start, end: last.stepNo, hand })
  const score = hasRests ? withRests(written, isTied) : written
  const steps = askedOf(score, isTied)
  const others = hasBothHands && takeScore(player, { start, end: last.stepNo, hand: hands.find((one) => one !== hand) })
  const otherHand =
    others && others.stepQueue.length ? asWritten(askedOf(others, () => false, score.stepQueue[0]!.tick)) : []
  return { score, steps, otherHand, beats: player.mainEngine.numerator }
}

function pieceFor(instrument: string, chance: Chance, hasStops?: true): string {
  const pieces = [...(catalogues[instrument]?.pieces.values() ?? [])]
  if (!pieces.length) return `${instrument}-any-${Math.ceil(chance.between(0, 20))}`
  const stops = pieces.filter(({ stops }) => stops)
  if (stops.length && (hasStops || chance.happens(0.15))) return chance.oneOf(stops).id
  const level = chance.oneOf([...new Set(pieces.map(({ level }) => level))])
  return chance.oneOf(pieces.filter((piece) => piece.level === level)).id
}

/** Strings ring on until the pedal is changed, once a bar. */
export const withPedal = (notes: Sounding[], bar: number) =>
  notes.map((note) => {
    const change = bar * (Math.floor(note.start / bar + 0.05) + 1)
    return { ...note, length: Math.max(note.length, change - note.start) }
  })
