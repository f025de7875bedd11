import '@/ui/look/index.css'
import { createApp } from 'vue'
import MetronomePage from './MetronomePage.vue'

createApp(MetronomePage).mount('#app')
