import { ref } from 'vue'
import { onUnload, storage } from '@/phone'
import { useAppStorageStore } from '@/store'

const PAUSE = 1000

/** What is new in this version, shown until it has been closed once. */
export function useHint() {
  const store = useAppStorageStore()
  const hint = ref('')

  let timer: ReturnType<typeof setTimeout>
  const offerHint = () =>
    (timer = setTimeout(() => {
      if (store.welcomeHint.show) hint.value = store.welcomeHint.hint
    }, PAUSE))
  onUnload(() => clearTimeout(timer))

  /** A later version has its own. */
  function closeHintModal() {
    hint.value = ''
    storage.set('APP_WELCOME_HINT', { ...store.welcomeHint })
    store.clearWelcomeHint()
  }
  return { hint, offerHint, closeHintModal }
}
