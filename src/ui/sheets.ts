import { defineAsyncComponent } from 'vue'

// calendar and wheels are large: they come with the pages that have them, not with the first screen
export const DaySheet = defineAsyncComponent(() => import('./DaySheet.vue'))
export const WheelSheet = defineAsyncComponent(() => import('./WheelSheet.vue'))
