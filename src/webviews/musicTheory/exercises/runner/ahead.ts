import { onScopeDispose, watch, type Ref } from 'vue'
import { pause } from '@/data/pause'
import { worked } from '@/data/worked'
import { isReplaced } from '@/phone/isReplaced'
import type { Load } from '../../shared/loaded'
import type { PaperInfo } from '../../shared/records'
import { partsOf } from './parts'

/** Where a paper leads. */
const SCREENS: Load[] = [
  () => import('./AnswerSheetPage.vue'),
  () => import('../results/ReportPage.vue'),
  () => import('../results/AnswersPage.vue'),
  () => import('../listening/CompareAnswersPage.vue'),
]

const AGAIN = 10_000 // ms

/**
 * By a link nothing of the app is on the phone. So whatever can follow the first question is loaded behind it, as long as
 * the paper is open: a line that breaks then stops nobody.
 */
export function useAhead(paper: Readonly<Ref<PaperInfo | undefined>>, screens = SCREENS) {
  let isOpen = true
  onScopeDispose(() => (isOpen = false))

  async function loadAhead({ questionList }: PaperInfo) {
    const parts = new Set(questionList.flatMap(({ type }) => Object.values(partsOf(type))))
    const [first] = parts
    await first?.().catch(console.warn)
    // let it be drawn
    await pause(1000)
    const loadAll = () => Promise.all([...screens, ...parts].map((load) => load()))
    while (isOpen && !(await isReplaced(import.meta.url)) && !(await worked(loadAll()))) await pause(AGAIN)
  }
  watch(paper, (is) => is && loadAhead(is), { immediate: true })
}
