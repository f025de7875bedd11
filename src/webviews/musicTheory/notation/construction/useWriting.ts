import { computed, ref } from 'vue'
import type { Head } from './heads'

/** Heads on a stave, one of them in hand: drags, arrows and accidentals change that one. The highest step is E6. */
export function useWriting(start: Head[], { first = start.length - 1, highest = -10, lowest = 10 } = {}) {
  const heads = ref(start)
  const place = ref(first)
  const inHand = computed(() => heads.value[place.value])

  return {
    heads,
    place,
    /** The accidental of the head in hand. */
    sharp: computed({
      get: () => inHand.value?.sharp ?? '',
      set(sharp) {
        if (inHand.value) inHand.value.sharp = sharp
      },
    }),
    moveTo(step: number) {
      if (inHand.value && step >= highest && step <= lowest) inHand.value.step = step
    },
    /** By a step, up is -1. A head beyond the reach comes back into it. */
    moveBy(way: -1 | 1) {
      if (!inHand.value) return
      const step = inHand.value.step + way
      if (way < 0 ? step >= highest : step <= lowest) inHand.value.step = step
    },
  }
}
