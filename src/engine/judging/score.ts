import { countInTo } from '../playback/counting'
import type { WrittenNote } from '../score/model'
import { tempoFrom, toEven } from '../score/tempo'
import type { ScorePlayer } from './neighbours'
import type { TakeScore } from './takes'

interface Part {
  start: number
  end?: number
  /** At a keyboard; both when not given. */
  hand?: WrittenNote['hand']
}

/**
 * What is to be played from one step to another. Ticks and lengths are those of a steady tempo: where the score changes
 * its own, they are as much longer or shorter as the music is.
 */
export function takeScore(
  player: Pick<ScorePlayer, 'scoreInfo' | 'getTickDuration' | 'getWholeNoteDuration'>,
  { start, end = Infinity, hand }: Part,
): TakeScore {
  const steps = player.scoreInfo!.stepQueue.steps.slice(start, end + 1)
  const tempo = tempoFrom(steps)
  const stepQueue = steps.map(({ stepNo, tick: written, pace, notes }) => {
    const tick = toEven(tempo, written)
    const played = notes.filter((note) => !hand || note.hand === hand)
    return {
      stepNo,
      tick,
      notes: played.map(({ accidental, halfTone, realValue, no, tiedTo }) => {
        const isTied = tiedTo && tiedTo.stepNo >= start
        return { accidental, halfTone, realValue: realValue * pace, no, tick, ...(isTied && { isTied }) }
      }),
    }
  })
  return {
    wholeNoteDuration: player.getWholeNoteDuration() / 1000,
    trainStartOffsetTicks: 0,
    stepQueue: stepQueue.filter(({ notes }) => notes.length),
    // that of the count-in
    durationPerBeat: (countInTo(steps[0]!).beat * steps[0]!.pace * player.getTickDuration()) / 1000,
    // only a keyboard is judged by one hand
    ...(hand && { hasPedal: true }),
  }
}
