import { pick } from './question'

/** So many choices from a pool, the answer among them. */
export function initQuestionList(answer: string, count: number, pool: readonly string[]) {
  const choices = pick(count, pool)
  if (!choices.includes(answer)) choices[Math.floor(Math.random() * count)] = answer
  return choices
}
