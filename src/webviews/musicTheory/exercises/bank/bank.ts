import { kinds } from '../../shared/codes'
import type { PaperInfo, PaperQuery } from '../../shared/records'
import { ALL_RHYTHMS } from '../listening/rhythms'
import { createMockExams } from './createMockExams'
import { questionsOf } from './questionsOf'

/** A new paper; the one in work stays. Rejects when its questions can't be had. */
export async function generateQuestionUnstore(count: number, query: PaperQuery): Promise<PaperInfo> {
  const { type, typeInfo } = query
  if (type === 'mockexams') return createMockExams(query.level)
  const { topic, most = count } = kinds[type]
  return {
    questionList: await questionsOf(type, most, { query }),
    papertype: 'train',
    title1: '专项训练',
    title2: topic,
    // rhythms and comparisons can be made anew from the paper itself
    ...(type.startsWith('listendictatetempo') && { index: typeInfo?.index ?? ALL_RHYTHMS }),
    query: query.query,
  }
}
