import { computed, ref } from 'vue'
import { useRoute } from 'vue-router'
import { router } from '../../router'
import type { Query } from '../../shared/records'
import { inWork, reviewed, type Shown } from '../../shared/store'
import { openWork } from '../startPaper'
import { useAhead } from './ahead'

/** A paper on the screen, as soon as `ready` says that it is there. */
export function useShown(shown: Shown, ready: () => Promise<boolean>) {
  const isOpen = ref(false)
  void ready().then((is) => {
    if (!is) return
    shown.index = Math.min(shown.index, shown.paper!.questionList.length)
    isOpen.value = true
  })
  const paper = computed(() => (isOpen.value ? shown.paper : undefined))
  useAhead(paper)
  return { shown, paper }
}

/** What the address of a pupil's screen asks for: a paper to be looked at again, or one in work. */
export function useAsked() {
  const query = useRoute().query as Query
  const isReview = 'r1' in query
  async function isThere() {
    if (!reviewed.paper) await router.replace({ name: 'train' })
    return !!reviewed.paper
  }
  return { isReview, ...useShown(isReview ? reviewed : inWork, isReview ? isThere : () => openWork(query)) }
}
