import { type Component, defineAsyncComponent } from 'vue'
import { arriving } from '@/phone/arriving'
import LateSheet from './LateSheet.vue'

/**
 * Calendar and wheels are large: they come with the pages that have them, not with the first screen. Where the line broke
 * they are asked for again, since whoever left the page for that would lose what they have filled in.
 */
const sheet = <Sheet extends Component>(load: () => Promise<{ default: Sheet }>) =>
  defineAsyncComponent<Sheet>({
    loader: () => arriving(load()),
    onError: (_error, again, _fail, times) => void setTimeout(again, times * 2000),
    loadingComponent: LateSheet,
    delay: 0,
  })
export const DaySheet = sheet(() => import('./DaySheet.vue'))
export const WheelSheet = sheet(() => import('./WheelSheet.vue'))
