import { computed, ref } from 'vue'
import type { Head } from './heads'

interface Reach {
  first?: number
  /** The highest step is E6. */
  highest?: number
  lowest?: number
  /** What the pupil is to write: it comes with the first touch. */
  missing?: Head
}

/** Heads on a stave, one of them in hand: drags, arrows and accidentals change that one. */
export function useWriting(start: Head[], { first, highest = -10, lowest = 10, missing }: Reach = {}) {
  const heads = ref(start)
  const place = ref(missing ? -1 : (first ?? start.length - 1))
  const inHand = computed(() => heads.value[place.value])
  function take() {
    if (missing && !inHand.value) place.value = heads.value.push({ ...missing }) - 1
    return inHand.value
  }

  return {
    heads,
    place,
    /** The accidental of the head in hand. */
    sharp: computed({
      get: () => inHand.value?.sharp ?? '',
      set(sharp) {
        const head = take()
        if (head) head.sharp = sharp
      },
    }),
    moveTo(step: number) {
      const head = step >= highest && step <= lowest && take()
      if (head) head.step = step
    },
    /** By a step, up is -1. A head beyond the reach comes back into it. */
    moveBy(way: -1 | 1) {
      const head = take()
      if (!head) return
      const step = head.step + way
      if (way < 0 ? step >= highest : step <= lowest) head.step = step
    },
  }
}
