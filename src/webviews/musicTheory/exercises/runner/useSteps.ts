import { computed } from 'vue'
import { dialogs } from '@/phone'
import type { Shown } from '../../shared/store'

/** From question to question of a paper. `sayEnd` tells whoever is at its first or last one that it goes no further. */
export function useSteps(
  shown: Shown,
  sayEnd = (end: 'first' | 'last') => dialogs.toast(end === 'first' ? '第一题了' : '最后一题了'),
) {
  const count = computed(() => shown.paper?.questionList.length ?? 0)
  const isLast = computed(() => shown.index >= count.value)
  return {
    question: computed(() => shown.paper?.questionList[shown.index - 1]),
    count,
    isLast,
    mypreviousquestion: () => void (shown.index <= 1 ? sayEnd('first') : shown.index--),
    mynextquestion: () => void (isLast.value ? sayEnd('last') : shown.index++),
  }
}
