import { ref, shallowRef } from 'vue'
import { errorJSON } from '@/data/values'

/** What a page loads, with all that `LoadArea` has to know. */
export function useLoaded<T, A extends unknown[]>(ask: (...args: A) => Promise<T>) {
  const content = shallowRef<T>()
  const busy = ref(false)
  const failed = ref(false)

  async function load(...args: A) {
    busy.value = true
    failed.value = false
    try {
      content.value = await ask(...args)
    } catch (error) {
      console.error('load: ', errorJSON(error))
      failed.value = true
    }
    busy.value = false
  }
  return { content, busy, failed, load }
}

/** The library's searches by id reject with nothing when there is nothing. */
export function nothingFound(error: unknown): undefined {
  if (error) throw error
}
