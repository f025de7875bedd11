/*
 * Loads the shared styles and mounts the noise check page on #app.
 */
import '@/ui/look/index.css'
import { createApp } from 'vue'
import NoiseDetectPage from './NoiseDetectPage.vue'

createApp(NoiseDetectPage).mount('#app')
