import { ref, shallowReactive, watch } from 'vue'

/**
 * The tabs of a dashboard. Only the open one is loaded, and anew whenever it is opened: others book and join meanwhile.
 * `opened` are those that have been shown: they stay as they were left.
 */
export function useTabs<T extends string>(first: NoInfer<T>, lists: Record<T, () => unknown>) {
  const current = ref<T>(first)
  const opened = shallowReactive(new Set<string>([first]))

  async function load() {
    opened.add(current.value)
    await lists[current.value as T]()
  }
  watch(current, load)
  return { current, opened, load }
}
