import { storage } from '@/phone'
import { useAppStorageStore } from '@/store'

interface Hint {
  version: string
  hint: string
}

/** Marks the hint of the version file to be shown, unless the user has closed it, or a later one, before. */
export function refreshWelcomeHint({ welcomeHint }: { welcomeHint?: Hint }) {
  if (!welcomeHint?.version || !welcomeHint.hint) return
  const closed = storage.get('APP_WELCOME_HINT')?.version
  if (!closed || closed < welcomeHint.version) useAppStorageStore().setWelcomeHint({ ...welcomeHint, show: true })
}
