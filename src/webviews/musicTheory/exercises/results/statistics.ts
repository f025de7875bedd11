import { kinds, type TypeCode } from '../../shared/codes'
import { isAnswered, judgeQuestion } from '../../shared/judge'
import type { PaperInfo, TypeTotals } from '../../shared/records'
import { theory } from '../../shared/store'

/** Counts the answers of a handed-in paper by type, level and tag, each once. What was skipped doesn't count. */
export const updateByQuestionList = ({ questionList, level }: PaperInfo) =>
  theory.changeTotalData((totals) => {
    for (const question of questionList) {
      if (!isAnswered(question)) continue
      const { tag } = entryOf(totals, question.type, level)
      const tagKey = question.tag1
      let counter = tag.find((one) => one.tagKey === tagKey)
      if (!counter) tag.push((counter = { tagKey, correct: 0, wrong: 0 }))
      counter[judgeQuestion(question) ? 'correct' : 'wrong']++
    }
  })

function entryOf(totals: TypeTotals[], type: TypeCode, level: string | undefined) {
  const entry = totals.find((one) => one.type === type && one.level === level)
  if (entry) return entry
  totals.push({ type, ...(level !== undefined && { level }), tag: [] })
  return totals.at(-1)!
}

type Counter = TypeTotals['tag'][number]
function totalOf(counters: Counter[]) {
  const sum = (verdict: 'correct' | 'wrong') => counters.reduce((total, counter) => total + counter[verdict], 0)
  const [correctQTY, wrongQTY] = [sum('correct'), sum('wrong')]
  return { totalQTY: correctQTY + wrongQTY, correctQTY, wrongQTY }
}
const countersOf = (entries: TypeTotals[]) => entries.flatMap(({ tag }) => tag)

/** All answers to questions of a type, whatever the level, and to those that its menu leads to. */
export const getTotalInfoByType = (type: TypeCode) => ({
  type,
  ...totalOf(countersOf(theory.totalData.filter((entry) => [entry.type, kinds[entry.type]?.under].includes(type)))),
})
export const getTotalInfoByTag = (tag: string) => ({
  tag,
  ...totalOf(countersOf(theory.totalData).filter(({ tagKey }) => tagKey === tag)),
})
export const getTotalInfo = () => totalOf(countersOf(theory.totalData))
