import { ref, shallowRef } from 'vue'
import { errorJSON } from '@/data/values'

/** What a page loads, with all that `LoadArea` has to know. Of several requests under way only the last one counts. */
export function useLoaded<T, A extends unknown[]>(ask: (...args: A) => Promise<T>) {
  const content = shallowRef<T>()
  const busy = ref(false)
  const failed = ref(false)
  let last = 0

  async function load(...args: A) {
    const mine = ++last
    busy.value = true
    failed.value = false
    try {
      const answer = await ask(...args)
      if (mine === last) content.value = answer
    } catch (error) {
      console.error('load: ', errorJSON(error))
      if (mine === last) failed.value = true
    }
    if (mine === last) busy.value = false
  }
  return { content, busy, failed, load }
}
