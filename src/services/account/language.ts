/*
 * Keeps the language in the store for the running app and in storage for `loadLanguage`, which
 * changes nothing when none was saved.
 */
import { storage } from '@/phone'
import { useAppStore } from '@/store'

type Language = 'chinese' | 'english'

function switchTo(language: Language) {
  useAppStore().switchLanguage(language)
  storage.set('APP_LANGUAGE_MODE', language)
}
export const switch2Chinese = () => switchTo('chinese')
export const switch2English = () => switchTo('english')

export function loadLanguage() {
  const language = storage.get('APP_LANGUAGE_MODE')
  if (language) useAppStore().switchLanguage(language)
}
/**
 * Anything but 'english' counts as Chinese.
 */
export const isChineseMode = () => useAppStore().language !== 'english'
