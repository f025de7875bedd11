import { computed, watch } from 'vue'
import { arrivals, ownPractice } from '@/services/sync/arrivals'
import { queueSync } from '@/services/sync/inStep'

/**
 * For what shows practice that lies on this phone: reads it again when more has come. On a new phone the first may take
 * minutes; until then an empty list says that it is coming, or that it didn't come.
 */
export function useArrivals(read: () => unknown) {
  watch(arrivals, () => read())
  return {
    isComing: computed(() => ownPractice.value === 'coming'),
    isMissing: computed(() => ownPractice.value === 'missing'),
    askAgain: queueSync,
  }
}
