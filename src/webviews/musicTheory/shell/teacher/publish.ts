import { WEB_HOST } from '@/data/config'
import { kinds } from '../../shared/codes'
import type { PaperInfo, Questioninfo } from '../../shared/records'
import { create } from '../../shared/requests'

/** As it was before the teacher tried it. */
const unanswered = ({ selectBuList: _chosen, ...question }: Questioninfo): Questioninfo => ({
  ...question,
  answer: { content: kinds[question.type].empty },
})

/** Makes one question of a paper a question of the day; answers the link for the students. */
export async function publish(
  screen: 'dayPaperList' | 'dayCompare',
  paper: PaperInfo,
  question: Questioninfo,
  questionDate?: string,
) {
  const shareData = JSON.stringify({ ...paper, questionList: [unanswered(question)] })
  const { objectId } = await create('shareData', { shareData, ...(questionDate && { questionDate }) })
  return `${WEB_HOST}/lumetra/dayTrain/${screen}?shareId=${objectId}`
}
