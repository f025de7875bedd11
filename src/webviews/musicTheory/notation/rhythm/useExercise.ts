import { dialogs } from '@/phone'
import { generateQuestionUnstore } from '../../exercises/bank/bank'
import type { Family, Questioninfo } from '../../shared/records'
import { tran } from '../../shared/store'

/** The one exercise that leaves the families to the pupil. */
const ALL = 4

/** Which rhythms are asked. Another choice makes a new paper of them; a question alone, without its paper, has none. */
export function useExercise(question: Questioninfo) {
  const paper = tran.questions?.questionList.includes(question) ? tran.questions : undefined
  const families = question.typeList ?? ['tempo']
  const lineCount = question.lineCount ?? 1
  const index = paper?.index ?? ALL

  async function begin(typeList: Family[], linecount: 1 | 2) {
    try {
      const next = await generateQuestionUnstore(3, {
        type: 'listendictatetempo',
        typeInfo: {
          typeList: typeList.length ? typeList : ['tempo'],
          title: question.title1,
          linecount,
          up: 2,
          down: 4,
          index,
        },
        query: paper!.query,
      })
      tran.setQuestionIndex(1)
      tran.getQuestionList(next)
    } catch (error) {
      console.error('no rhythms:', error)
      dialogs.toast('这组题还没有准备好，请稍后再试')
    }
  }

  return {
    isChangeable: !!paper,
    isAll: index === ALL,
    families,
    lineCount,
    setLineCount: (count: 1 | 2) => begin(families, count),
    turnFamily: (family: Family) =>
      begin(families.includes(family) ? families.filter((one) => one !== family) : [...families, family], lineCount),
  }
}
