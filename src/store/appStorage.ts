import { defineStore } from 'pinia'

/** The welcome hint of the version file, waiting to be shown once. */
export const useAppStorageStore = defineStore('appStorage', {
  state: () => ({ welcomeHint: { show: false, version: '', hint: '' } }),
  actions: {
    setWelcomeHint({ version, hint, show }: { version: string; hint: string; show: boolean }) {
      this.welcomeHint = { show, version, hint }
    },
    clearWelcomeHint() {
      this.welcomeHint.show = false
    },
  },
})
