import { computed, reactive } from 'vue'
import { useRoute } from 'vue-router'
import { useLoaded } from '@/ui/useLoaded'
import type { PaperInfo, Query } from '../../shared/records'
import { get } from '../../shared/requests'

/** The question that a teacher has published, by the id in its link. It shows when `ready` has come, too. */
export function useDailyQuestion(ready = async () => {}) {
  const { shareId = '' } = useRoute().query as Query

  const { content, failed, load } = useLoaded(async () => {
    const [{ shareData }] = await Promise.all([get('shareData', shareId), ready()])
    const paper = JSON.parse(shareData) as PaperInfo
    if (!paper.questionList.length) throw new Error('nothing is asked')
    document.title = 'RAdu专项训练.每日一题'
    // out of an exam, too, it is practice
    return reactive({ ...paper, papertype: 'train' as const })
  })
  void load()
  const question = computed(() => content.value?.questionList[0])
  return { shareId, paper: content, question, failed, load }
}
