import type { Frame } from '../../listening/frame'
import { pitchOf, subtractOctave } from '../pitch'
import type { EvaluatedStep } from '../takes'
import { markOf, pointsFor } from './mark'

/** Whether somebody played. "unsure": it may as well be talk in the room, or another song, and nobody can tell. */
type Playing = 'played' | 'unsure' | 'nobody'

/** A frame with less confidence may belong to a consonant, or to two people at once. */
const CLEAR = 0.8
/** So many clear frames are two seconds. With fewer nobody can tell talk from a few notes that waver. */
const ENOUGH = 95

/**
 * How long a pitch stays, in frames of 21 ms, and within how many semitones. Any played note stands still for a moment, a
 * longer one for longer; who has a vibrato swings around it. Speech glides all the time.
 */
const MOMENT = { frames: 2, within: 0.15 }
const NOTE = { frames: 5, within: 0.15 }
const VIBRATO = { frames: 12, within: 1.3 }

/** Less of the clear frames than this is talk. No instrument came near it, however badly it was played. */
const TALK = { still: 0.32, swinging: 0.03 }
/** So much is held by nearly everybody who plays, and by hardly anybody who talks; but also by who sings another song. */
const HELD = 0.2
/** That has more wrong notes: fewer may be all that a beginner plays of a short section. */
const FEW = 5
/** Soft notes that waver are hardly held, but more of them stands still for a moment than of nearly all talk. */
const STILL = 0.6
/** Which part of the notes that came through is right by chance; never half, unless they are only one or two. */
const BY_CHANCE = { usually: 0.2, atMost: 0.3 }
const PLAYED = { part: 0.5, notes: 3, gliding: 6 }

/** In dB: a fan is as loud all the time. So may somebody be who plays without a break, but their pitch is clear. */
const HUM = { louder: 4, clear: 0.2 }

/** Tells by the sound of a take, from its first step on, and by its verdicts whether there is anything to judge. */
export function playingIn(frames: Frame[], steps: EvaluatedStep[]): Playing {
  const notes = steps.filter(({ notes, isNotRepeated }) => notes[0]!.halfTone && !isNotRepeated)
  const heard = notes.filter(({ isNoteNoShow }) => !isNoteNoShow)
  const share = sharesIn(frames)
  if (!heard.length || (share.clear < HUM.clear * frames.length && isEven(frames))) return 'nobody'
  const right = heard.filter((step) => pointsFor(markOf(step))).length
  const part = right / heard.length
  const glides = share(MOMENT) < TALK.still && share(VIBRATO) < TALK.swinging
  if (part >= PLAYED.part && right >= (glides ? PLAYED.gliding : PLAYED.notes)) return 'played'
  const isOtherSong = part < BY_CHANCE.usually && heard.length - right > FEW
  if (share(NOTE) >= HELD && !isOtherSong) return 'played'
  if (share(MOMENT) >= STILL && part >= BY_CHANCE.atMost) return 'played'
  // two notes at once are anything to the ear
  const isTold = share.clear >= ENOUGH && heard.every(({ notes }) => notes.length === 1)
  return isTold && glides && part < BY_CHANCE.atMost ? 'nobody' : 'unsure'
}

function isEven(frames: Frame[]): boolean {
  const volumes = frames.map(({ volume }) => volume).sort((a, b) => a - b)
  // a click of the metronome may be left of a few
  return volumes.at(-6)! - volumes[Math.floor(volumes.length / 10)]! < HUM.louder
}

/** Answers for which part of the clear frames a pitch stays where it is from there on. */
function sharesIn(frames: Frame[]) {
  // a phone that cuts all noise away leaves a silence in which the ear is sure of anything
  const isClear = ({ confidence, volume }: Frame) => confidence > CLEAR && volume > 0
  const pitches = frames.map((frame) => (isClear(frame) ? pitchOf(frame.frequency) : -1))
  const clear = pitches.filter((pitch) => pitch > 0).length
  const share = ({ frames, within }: typeof MOMENT) => {
    const stays = pitches.filter((first, i) => {
      if (first < 0 || i + frames > pitches.length) return false
      let [low, high] = [0, 0]
      for (const pitch of pitches.slice(i + 1, i + frames)) {
        if (pitch < 0) return false
        const by = subtractOctave(pitch, first)
        low = Math.min(low, by)
        high = Math.max(high, by)
      }
      return high - low < within
    })
    return stays.length / Math.max(10, clear)
  }
  return Object.assign(share, { clear })
}
