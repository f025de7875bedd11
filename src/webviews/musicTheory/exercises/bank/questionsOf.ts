import { kinds, type TypeCode } from '../../shared/codes'
import { overLine } from '../../shared/overLine'
import type { CreateQuestions } from './question'

// a file that makes questions is found by itself
const files = import.meta.glob<Record<string, CreateQuestions>>('./create*Question.ts')

/** At most so many questions of a type; its tables are loaded with the first ones. */
export const questionsOf: (...request: Parameters<CreateQuestions>) => Promise<ReturnType<CreateQuestions>> = async (
  type: TypeCode,
  ...request
) => {
  const { bank } = kinds[type]
  const create = (await overLine(files[`./${bank}.ts`]!))[bank]!
  return create(type, ...request)
}
