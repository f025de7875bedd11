import { WEB_HOST } from '@/data/config'
import type { DailyQuestion } from '@/data/backend'
import type { ServiceResult } from '@/data/result'
import { errorJSON, newDraft } from '@/data/values'
import { kinds } from '../../shared/codes'
import type { PaperInfo, Questioninfo } from '../../shared/records'
import { save } from '../../shared/requests'

/** A question of the day, and the screen that shows it. */
export interface Daily {
  screen: 'dayPaperList' | 'dayCompare'
  row: DailyQuestion
}

/** As it was before the teacher tried it. */
const unanswered = ({ selectBuList: _chosen, ...question }: Questioninfo): Questioninfo => ({
  ...question,
  answer: { content: kinds[question.type].empty },
})

/** One question of a paper, for the students. */
export const sharedOf = ({ draft: _own, ...paper }: PaperInfo, question: Questioninfo) =>
  JSON.stringify({ ...paper, questionList: [unanswered(question)] })

/** The keys of what may have arrived without a word. Nobody can change a published question, so each has its own. */
const tried = new Map<string, string>()

/** Answers the link for the students. */
export async function publish({ screen, row }: Daily): Promise<ServiceResult<string>> {
  const text = JSON.stringify(row)
  const draft = tried.get(text) ?? newDraft()
  tried.set(text, draft)
  try {
    const { objectId } = await save('shareData', draft, row)
    tried.delete(text)
    return { code: '0000', info: '', data: `${WEB_HOST}/lumetra/dayTrain/${screen}?shareId=${objectId}` }
  } catch (error) {
    return { code: '0001', info: errorJSON(error) }
  }
}
