import type { Store } from '../backend/store'
import { dayAt } from './days'
import { rowId } from './ids'
import theory from './theory.json' with { type: 'json' }

/** Who learns with the theory app as 小雨. */
const PUPIL = rowId('theory', 2)

/** Two papers that 小雨 has handed in, and two questions of the day: a written one and one for the ear. */
export function seedTheory(store: Store) {
  const { unionId } = store.get('userApplication', PUPIL)!
  theory.papers.forEach((paper, i) =>
    store.create(
      'yueliRecord',
      { unionId: unionId || PUPIL, questionList: JSON.stringify(paper) },
      { objectId: rowId('paper', i + 1), created: dayAt(2 * i - 3, '17:40') },
    ),
  )
  const today = new Date()
  theory.daily.forEach((paper, i) => {
    // sounds have no date
    const questionDate =
      'currentTypeName' in paper ? {} : { questionDate: `${today.getMonth() + 1}/${today.getDate()}` }
    store.create(
      'shareData',
      { shareData: JSON.stringify(paper), ...questionDate },
      { objectId: rowId('daily', i + 1), created: dayAt(-1) },
    )
  })
}
