import { kinds } from '../../shared/codes'
import type { PaperInfo, PaperQuery } from '../../shared/records'
import { tran } from '../../shared/store'
import type { CreateQuestions } from './question'

// a file that makes questions is found by itself
const files = import.meta.glob<Record<string, CreateQuestions>>('./create*Question.ts')
const exams = import.meta.glob<{ createMockExams: (level: string | undefined) => Promise<PaperInfo> }>(
  './createMockExams.ts',
)

async function load<T>(files: Record<string, () => Promise<T>>, name: string) {
  const file = files[`./${name}.ts`]
  if (!file) throw new Error(`the bank has no ${name} yet`)
  return file()
}

/** A new paper; the one in work stays. Rejects when its questions can't be had. */
export async function generateQuestionUnstore(count: number, query: PaperQuery): Promise<PaperInfo> {
  const { type, typeInfo } = query
  if (type === 'mockexams') return (await load(exams, 'createMockExams')).createMockExams(query.level)
  const { topic, bank, most = count } = kinds[type]
  const create = (await load(files, bank))[bank]!
  return {
    questionList: await create(type, most, { query }),
    papertype: 'train',
    title1: '专项训练',
    title2: topic,
    // rhythms can be made anew from the paper itself
    ...(type.startsWith('listendictatetempo') && { index: typeInfo?.index ?? 4, query: query.query }),
  }
}

/** A new paper that becomes the one in work. */
export async function generateQuestion(count: number, query: PaperQuery) {
  tran.getQuestionList(await generateQuestionUnstore(count, query))
}
