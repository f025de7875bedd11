import { ref } from 'vue'
import { storage } from '@/phone'

/** What was searched for, the latest first and each text once. */
export function useHistory() {
  const history = ref(storage.get('searchHistoryList') ?? [])

  function store(texts: string[]) {
    history.value = texts
    storage.set('searchHistoryList', texts)
  }
  return {
    history,
    remember: (text: string) => store([text, ...history.value.filter((old) => old !== text)]),
    clear: () => store([]),
  }
}
