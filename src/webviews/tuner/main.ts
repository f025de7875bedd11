import '@/ui/look/index.css'
import { createApp } from 'vue'
import TunerPage from './TunerPage.vue'

createApp(TunerPage).mount('#app')
