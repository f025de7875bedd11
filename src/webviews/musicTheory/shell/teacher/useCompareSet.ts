import { computed, ref, watchEffect } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { isCompareType, selectorOf, wordsOf } from '../../exercises/listening/comparisons'
import { generateQuestionUnstore } from '../../exercises/bank/bank'
import type { PaperInfo, Query } from '../../shared/records'
import { sayNoQuestions } from '../../shared/overLine'
import { get } from '../../shared/requests'
import { shareOwnPage } from './shareOwnPage'

const COUNT = 15

/** Comparisons to choose one from. They are the teacher's alone: the paper in work stays. */
export function useCompareSet() {
  const router = useRouter()
  const { type, shareId, ...query } = useRoute().query as Query
  const set = ref<PaperInfo>()
  const index = ref(0)
  const asked = ref(query.cnName ?? '')
  const compared = ref(query.compareName ?? '')

  const { kind, degree } = wordsOf(type ?? '')
  watchEffect(() => (document.title = `${asked.value}${degree}${kind} VS ${compared.value}${kind}`))
  shareOwnPage(document.title)

  /** Without a choice the same pair is asked anew. */
  async function createSet(quality = '') {
    if (!isCompareType(type)) return
    const other = quality || compared.value
    set.value = await generateQuestionUnstore(COUNT, { type, cnName: selectorOf(asked.value, other) })
    compared.value = other
    index.value = 0
  }
  /** One that was published before. */
  async function openShared(id: string) {
    set.value = JSON.parse((await get('shareData', id)).shareData) as PaperInfo
    asked.value = set.value.currentTypeName ?? ''
    compared.value = set.value.compareTypeName ?? ''
  }
  const question = computed(() => set.value?.questionList[index.value])

  async function open() {
    try {
      await (shareId ? openShared(shareId) : createSet())
      if (question.value) return
      throw new Error('these questions are unknown')
    } catch (error) {
      sayNoQuestions(error)
    }
    await router.replace({ name: 'createtrain' })
  }
  void open()

  return {
    set,
    index,
    asked,
    compared,
    isShared: Boolean(shareId),
    question,
    createSet,
    /** Nothing happens at the ends. */
    turn(by: number) {
      if (set.value?.questionList[index.value + by]) index.value += by
    },
  }
}
