import { compose } from '../../../server/scores/compose/compose'
import type { Picture } from '../../../server/scores/engrave/picture'
import { infoOf } from '../../../server/scores/info'
import { catalogues } from '../../../src/data/catalogue/pieces'
import { playerOf } from '../../../src/engine/judging/fakes'
import { takeScore } from '../../../src/engine/judging/score'
import type { TakeScore } from '../../../src/engine/judging/takes'
import { TICKS_PER_WHOLE_NOTE } from '../../../src/engine/score/model'
import { SAMPLE_RATE } from '../../../src/phone/plugins/soundEngine/ear'
import { Chance } from './chance'
import { type Home, withRests } from './homes'
import type { Orchestra } from './orchestra'
import { type Asked, askedOf, perform, type Sounding } from './pupil'
import { echoing, fromDecibels, noise, powerOf, talk } from './room'

/** How far a note may be off at each exam level, in beats and in semitones. */
const LEVELS = [0.5, 0.4, 0.3]
/** Seconds of music in a take. */
const LONGEST = 12
/** Seconds that the microphone hears before a take begins: half a beat before the first of the three clicks that count. */
export const BEFORE = 0.3

/** Seconds after which a phone that has never heard its clicks expects them. */
const HEARD_AFTER = 0.05

export interface MadeTake {
  score: TakeScore
  tolerance: number
  steps: Asked[]
  sound: Float32Array
}

/** Any piece at any tempo, by a beginner, in an ordinary room or worse. `click` is the app's own. */
export async function makeTake(
  instrument: string,
  seed: number,
  orchestra: Orchestra,
  click: Float32Array,
  home: Home = {},
): Promise<MadeTake> {
  const chance = new Chance(seed)
  const { score, steps, beats } = await passageOf(instrument, home, chance)
  const beat = score.durationPerBeat
  // who lags or is flat gets the level that allows it
  const tolerance = home.lag || home.headset || home.flat ? LEVELS[0]! : chance.oneOf(LEVELS)
  const notes = perform(steps, { margin: tolerance * beat, tolerance }, chance, home)
  return { score, tolerance, steps, sound: record(notes, { beat, beats }, orchestra, click, home, chance) }
}

const box = { get: () => ({ x: 0, y: 0, width: 1, height: 1 }) } as unknown as Picture['notes']
const picture = { width: 100, height: 100, bars: box, notes: box, svg: '' }

/** Some seconds of a piece, from the beginning of a bar. */
async function passageOf(instrument: string, { hasRests, long }: Home, chance: Chance) {
  const info = infoOf(compose(pieceFor(instrument, chance))!, picture)
  const player = await playerOf(info, { instrument, bpm: Math.round(chance.between(50, 160) / (long?.times ?? 1)) })
  const { stepQueue, playMeasureInfo } = player.scoreInfo!
  const bars = playMeasureInfo.flatMap(({ startStep }) => startStep?.stepNo ?? [])
  const start = bars[Math.floor(chance.between(0, bars.length / 2))]!

  const rest = takeScore(player, { start })
  const ticks = (LONGEST / rest.wholeNoteDuration) * TICKS_PER_WHOLE_NOTE
  const length = rest.stepQueue.findLastIndex(({ tick }) => tick - rest.stepQueue[0]!.tick < ticks)
  const isTied = (stepNo: number) => Boolean(stepQueue.steps[stepNo]?.notes[0]!.tiedTo)
  const written = takeScore(player, { start, end: start + length })
  const score = hasRests ? withRests(written, isTied) : written
  const steps = askedOf(score, isTied)
  return { score, steps, beats: player.mainEngine.numerator }
}

function pieceFor(instrument: string, chance: Chance): string {
  const pieces = [...(catalogues[instrument]?.pieces.values() ?? [])]
  if (!pieces.length) return `${instrument}-any-${Math.ceil(chance.between(0, 20))}`
  const stops = pieces.filter(({ stops }) => stops)
  if (stops.length && chance.happens(0.15)) return chance.oneOf(stops).id
  const level = chance.oneOf([...new Set(pieces.map(({ level }) => level))])
  return chance.oneOf(pieces.filter((piece) => piece.level === level)).id
}

/** What a phone hears of a performance that follows its clicks; every phone is late by another time. */
function record(
  notes: Sounding[],
  { beat, beats }: { beat: number; beats: number },
  orchestra: Orchestra,
  click: Float32Array,
  { beside, headset, long }: Home,
  chance: Chance,
): Float32Array {
  const firstStep = BEFORE + 3.5 * beat + (headset ? HEARD_AFTER + headset : chance.between(0.03, 0.27))
  const placed = notes.map((note) => ({ ...note, start: note.start + firstStep }))
  const played = orchestra.play(placed, long?.dying)
  const sound = new Float32Array(played.length + 0.5 * SAMPLE_RATE)
  const loudness = chance.between(-30, -14)
  mix(sound, played, loudness, powerOf(played.subarray(firstStep * SAMPLE_RATE)))
  if (beside) {
    const other =
      beside.sound === 'talk' ? talk(sound.length / SAMPLE_RATE, chance) : orchestra.play(otherPiece(placed))
    mix(sound, other, loudness - beside.softer)
  }

  // the phone's own speaker is near
  const clicks = fromDecibels(chance.between(-18, -6)) / Math.max(...click)
  const end = chance.happens(0.5) ? sound.length / SAMPLE_RATE : firstStep - 0.5 * beat
  for (let no = -5; !headset && firstStep + no * beat < end; no++)
    addClick(sound, click, firstStep + no * beat, clicks, no % beats === 0)

  if (chance.happens(0.2)) mix(sound, talk(firstStep, chance), chance.between(-42, -28))
  const room = echoing(sound, chance.between(0.25, 0.5), chance.between(4, 10), chance)
  mix(room, noise(room.length, chance), chance.between(-50, -40))
  return room
}

/** What somebody else practises on the same instrument: a little quicker, a third higher. */
const otherPiece = (notes: Sounding[]) =>
  notes.map((note) => ({ ...note, start: 0.83 * note.start, length: 0.83 * note.length, pitch: note.pitch + 3 }))

/** Adds a sound with a level in dB below full scale. */
function mix(sound: Float32Array, other: Float32Array, level: number, power = powerOf(other)) {
  const gain = fromDecibels(level) / Math.sqrt(power)
  for (let i = 0; i < Math.min(sound.length, other.length); i++) sound[i]! += gain * other[i]!
}

/** A strong one sounds higher. */
function addClick(sound: Float32Array, click: Float32Array, time: number, gain: number, isStrong: boolean) {
  const rate = 2 ** ((isStrong ? 1 : -4) / 12)
  const first = Math.round(time * SAMPLE_RATE)
  for (let i = Math.max(0, -first); i * rate < click.length - 1 && first + i < sound.length; i++) {
    const at = Math.floor(i * rate)
    sound[first + i]! += gain * (click[at]! + (click[at + 1]! - click[at]!) * (i * rate - at))
  }
}
