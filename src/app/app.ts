import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { startPages } from '@/phone/start'
import { prepare } from '@/services/start'
import App from './App.vue'
import { pageTable } from './pages'
import { registerResourceBundle } from './resourceBundle'

registerResourceBundle()
startPages(createApp(App).use(createPinia()), { ...pageTable, prepare })
