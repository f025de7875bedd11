/*
 * Gives the re-exported services an active Pinia outside the app.
 */
import { createPinia, setActivePinia } from 'pinia'

setActivePinia(createPinia())

export * from '../src/services/capture'
export * from '../src/services/files'
