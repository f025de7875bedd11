/*
 * Loads the shared styles and mounts the poster page on #app.
 */
import '@/ui/look/index.css'
import { createApp } from 'vue'
import PosterPage from './PosterPage.vue'

createApp(PosterPage).mount('#app')
