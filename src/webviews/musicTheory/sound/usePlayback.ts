import { onBeforeUnmount, ref } from 'vue'
import { dialogs } from '@/phone'
import type { ToneNote } from '../shared/records'
import { audioPlayer } from './theoryAudioPlayer'

const lengthOf = ({ duration }: ToneNote, whole: number) => whole / (parseFloat(String(duration)) || 1)
const isRest = ({ duration }: ToneNote) => String(duration).includes('r')

/** When each note that sounds begins, and for how long, if a whole note takes `whole` seconds. */
export function timesOf(notes: ToneNote[], whole: number) {
  let total = 0
  const times = notes.flatMap((note) => {
    const at = total
    const seconds = lengthOf(note, whole)
    total += seconds
    return isRest(note) ? [] : [{ note, at, seconds }]
  })
  return { times, total }
}

const COUNT_IN = 4
/** In seconds. The audio clock runs on while the notes are handed over; a first one that comes late is a wrong rhythm. */
const SOON = 0.1

/** Plays a list of notes and moves a bar. The end of the component ends the sound. */
export function usePlayback() {
  audioPlayer.prepare().catch(console.error)
  const played = ref(0)
  const beatsLeft = ref(0)
  let timers: ReturnType<typeof setTimeout>[] = []
  let turn = 0

  function reset() {
    turn++
    timers.forEach(clearInterval)
    timers = []
    audioPlayer.stop()
    played.value = beatsLeft.value = 0
  }

  function moveBar(total: number, step: number) {
    let steps = 0
    const timer = setInterval(() => {
      played.value = Math.min(1, (++steps * step) / total)
      if (played.value === 1) clearInterval(timer)
    }, step * 1000)
    timers.push(timer)
  }

  function countDown(beat: number, then: () => void) {
    beatsLeft.value = COUNT_IN
    const timer = setInterval(() => {
      if (--beatsLeft.value) return
      clearInterval(timer)
      then()
    }, beat * 1000)
    timers.push(timer)
  }

  /**
   * All in seconds: the length of a whole note, how often the bar moves, and the beat of a list that begins with four
   * clicks. The bar waits for their end. Resolves to false when there is nothing to hear: something else came before the
   * first sound, or it can't be had, which is said.
   */
  async function play(notes: ToneNote[], { whole, step, beat }: { whole: number; step: number; beat?: number }) {
    reset()
    const mine = turn
    const failure = await audioPlayer.ready(notes).then(
      () => undefined,
      (error: unknown) => ({ error }),
    )
    if (mine !== turn) return false
    if (failure) {
      console.error('no sounds:', failure.error)
      dialogs.toast('声音没有加载出来，请检查网络后再试')
      return false
    }
    const { times, total } = timesOf(notes, whole)
    const start = audioPlayer.getCurrentTime() + SOON
    for (const { note, at, seconds } of times) audioPlayer.play(start + at, note, seconds)
    if (beat) countDown(beat, () => moveBar(total - COUNT_IN * beat, step))
    else if (total) moveBar(total, step)
    return true
  }

  onBeforeUnmount(reset)
  return { played, beatsLeft, play, reset }
}
