import { createApp } from 'vue'
import '@/ui/look/index.css'
import DeveloperFrame from './DeveloperFrame.vue'

createApp(DeveloperFrame).mount('#frame')
