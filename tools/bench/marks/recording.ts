import { SAMPLE_RATE } from '../../../src/phone/plugins/soundEngine/ear'
import type { Chance } from './chance'
import type { Home } from './homes'
import { microphones } from './microphones'
import type { Orchestra } from './orchestra'
import type { Asked, Sounding } from './notes'
import { echoing, fan, fromDecibels, noise, powerOf, smallSpeaker, talk } from './acoustics'

/** The app's own clicks as they leave the phone: those of the count-in, and those that go on while somebody plays. */
export type Clicks = Record<'countIn' | 'during', { strong: number[]; weak: number[] }>

/** Seconds that the microphone hears before a take begins: half a beat before the first of the three clicks that count. */
export const BEFORE = 0.3
/** Seconds after which a phone that has never heard its clicks expects them. */
const HEARD_AFTER = 0.05

interface Performance {
  notes: Sounding[]
  steps: Asked[]
  /** Seconds. */
  beat: number
  /** Of a bar. */
  beats: number
}

/** What a phone hears of a performance that follows its clicks; every phone is late by another time. */
export function record(
  { notes, steps, beat, beats }: Performance,
  orchestra: Orchestra,
  clicks: Clicks,
  { beside, headset, long, room, microphone }: Home,
  chance: Chance,
): Float32Array {
  const firstStep = BEFORE + 3.5 * beat + (headset ? HEARD_AFTER + headset : chance.between(0.03, 0.27))
  const placed = startingAt(notes, firstStep)
  const played = orchestra.play(placed, long?.dying)
  // who is done early is heard until the clock is
  const end = firstStep + steps.at(-1)!.start + steps.at(-1)!.length
  const sound = new Float32Array(Math.max(played.length, end * SAMPLE_RATE) + 0.5 * SAMPLE_RATE)
  const seconds = sound.length / SAMPLE_RATE
  const loudness = chance.between(-30, -14)
  mix(sound, played, loudness, powerOf(played.subarray(firstStep * SAMPLE_RATE)))
  if (beside) {
    const piece = startingAt(asWritten(steps), firstStep)
    mix(sound, OTHERS[beside.sound]({ placed, piece, seconds, orchestra, chance }), loudness - beside.softer)
  }

  // the phone's own speaker is near
  const gain = fromDecibels(chance.between(-18, -6)) / Math.max(...clicks.countIn.weak)
  const lastClick = chance.happens(0.5) ? seconds : firstStep - 0.5 * beat
  for (let no = -5; !headset && firstStep + no * beat < lastClick; no++) {
    const { strong, weak } = clicks[no > 0 ? 'during' : 'countIn']
    addClick(sound, no % beats ? weak : strong, firstStep + no * beat, gain)
  }

  if (chance.happens(0.2)) mix(sound, talk(firstStep, chance), chance.between(-42, -28))
  const { dying, below } = room ?? { dying: chance.between(0.25, 0.5), below: chance.between(4, 10) }
  const heard = echoing(sound, dying, below, chance)
  mix(heard, noise(heard.length, chance), chance.between(-50, -40))
  return microphone ? microphones[microphone](heard) : heard
}

const startingAt = (notes: Sounding[], second: number) => notes.map((note) => ({ ...note, start: note.start + second }))

export const asWritten = (steps: Asked[]): Sounding[] =>
  steps.flatMap(({ start, length, pitches, isTied }) =>
    isTied ? [] : pitches.map((pitch) => ({ start, length, pitch, slide: { from: 0, seconds: 0 } })),
  )

interface Around {
  placed: Sounding[]
  /** The piece without a fault. */
  piece: Sounding[]
  seconds: number
  orchestra: Orchestra
  chance: Chance
}
/** What may sound beside the playing. */
const OTHERS: Record<NonNullable<Home['beside']>['sound'], (around: Around) => Float32Array> = {
  talk: ({ seconds, chance }) => talk(seconds, chance),
  fan: ({ seconds, chance }) => fan(seconds, chance),
  pupil: ({ placed, orchestra }) => orchestra.play(otherPiece(placed)),
  'loudspeaker with the piece': ({ piece, orchestra }) => smallSpeaker(orchestra.play(piece)),
  television: ({ placed, orchestra, seconds, chance }) => {
    const film = talk(seconds, chance)
    mix(film, orchestra.play(otherPiece(placed)), 10 * Math.log10(powerOf(film)))
    return smallSpeaker(film)
  },
}

/** What somebody else practises on the same instrument: a little quicker, a third higher. */
const otherPiece = (notes: Sounding[]) =>
  notes.map((note) => ({ ...note, start: 0.83 * note.start, length: 0.83 * note.length, pitch: note.pitch + 3 }))

/** Adds a sound with a level in dB below full scale. */
function mix(sound: Float32Array, other: Float32Array, level: number, power = powerOf(other)) {
  const gain = fromDecibels(level) / Math.sqrt(power)
  for (let i = 0; i < Math.min(sound.length, other.length); i++) sound[i]! += gain * other[i]!
}

function addClick(sound: Float32Array, click: number[], time: number, gain: number) {
  const first = Math.round(time * SAMPLE_RATE)
  for (let i = Math.max(0, -first); i < click.length && first + i < sound.length; i++)
    sound[first + i]! += gain * click[i]!
}
