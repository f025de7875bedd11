import { ref, shallowReactive, watch } from 'vue'

/**
 * The tabs of a dashboard. Only the open one is loaded; another is when it is opened, and anew when the dashboard was
 * loaded since. `opened` are those that have been shown: they stay as they were left.
 */
export function useTabs<T extends string>(first: NoInfer<T>, lists: Record<T, () => unknown>) {
  const current = ref<T>(first)
  const opened = shallowReactive(new Set<string>([first]))
  const fresh = new Set<string>()

  async function open(tab: T) {
    opened.add(tab)
    if (fresh.has(tab)) return
    fresh.add(tab)
    await lists[tab]()
  }
  watch(current, (tab) => void open(tab as T))
  function load() {
    fresh.clear()
    return open(current.value as T)
  }
  return { current, opened, load }
}
