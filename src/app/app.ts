import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { startPages } from '@/phone/start'
import App from './App.vue'
import { pageTable } from './pages'

startPages(createApp(App).use(createPinia()), pageTable)
