import { computed, reactive } from 'vue'
import { useRoute } from 'vue-router'
import { useLoaded } from '@/ui/useLoaded'
import type { PaperInfo, Query } from '../../shared/records'
import { get } from '../../shared/requests'

/** The one opened last: back from a lesson, its answer is still there. */
let last: { shareId: string; paper: PaperInfo } | undefined

/** The question that a teacher has published, by the id in its link. */
export function useDailyQuestion() {
  const { shareId = '' } = useRoute().query as Query

  const { content, failed, load } = useLoaded(async () => {
    const paper = last?.shareId === shareId ? last.paper : await read(shareId)
    last = { shareId, paper }
    document.title = 'RAdu专项训练.每日一题'
    return paper
  })
  void load()
  const question = computed(() => content.value?.questionList[0])
  return { shareId, paper: content, question, failed, load }
}

async function read(shareId: string) {
  const { shareData } = await get('shareData', shareId)
  const paper = JSON.parse(shareData) as PaperInfo
  if (!paper.questionList.length) throw new Error('nothing is asked')
  // out of an exam, too, it is practice
  return reactive<PaperInfo>({ ...paper, papertype: 'train' })
}
