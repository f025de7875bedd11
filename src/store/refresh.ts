import { defineStore } from 'pinia'

/** Which pages below have to load again when they are shown, and which of their parts changed. */
const useRefreshStore = defineStore('refresh', {
  state: () => ({ allRefreshState: [] as { code: string; state: boolean; components: string[] }[] }),
  getters: {
    pageRefresh: (store) => (code: string) => {
      const entry = store.allRefreshState.find((entry) => entry.code === code && entry.state)
      return { state: !!entry, components: entry?.components ?? [] }
    },
  },
  actions: {
    setRefreshState({ code, isRefresh, components = [] }: { code: string; isRefresh: boolean; components?: string[] }) {
      if (!code) return
      const entry = this.allRefreshState.find((entry) => entry.code === code)
      if (entry) Object.assign(entry, { state: isRefresh, components })
      else this.allRefreshState.push({ code, state: isRefresh, components })
    },
  },
})

/**
 * Asks the page with this key to load again when it is next shown. The parts replace those named before; so far every page
 * loads all of its own, whichever are named.
 */
export function registeRefresh(code: string, isRefresh: boolean, components: string[] = []) {
  useRefreshStore().setRefreshState({ code, isRefresh, components })
}

/** Whether the page has to load again; asking answers once. */
export function getRefresh(code: string) {
  const refresh = useRefreshStore().pageRefresh(code)
  registeRefresh(code, false)
  return refresh
}
