import { shallowRef } from 'vue'
import { takesOf, type Take } from '@/components/records/takes'
import { dialogs } from '@/phone'
import { getMusicNameById } from '@/services/catalogue'
import {
  searchStudentTrainListOrderByDayMusicScore,
  selectDayListByDate,
  selectSummaryWithDayAndUserId,
  type DayRun,
  type SummaryRow,
} from '@/practice'
import { useAppStore } from '@/store'

export interface ListedRun extends DayRun {
  name: string
  takes: Take[]
}

const listed = (run: DayRun): ListedRun => ({
  ...run,
  name: run.fieldRsvd2 || getMusicNameById(run.musicScoreId),
  takes: takesOf(run.fieldRsvd3),
})

/** The runs of one day, the latest first, and what they come to. */
export function useDay() {
  const runs = shallowRef<ListedRun[]>()
  const summary = shallowRef<SummaryRow>()

  /** Of the signed-in user, unless a student is named. */
  async function load(date: string, studentId?: string) {
    try {
      const [found, [total]] = await Promise.all([
        studentId ? searchStudentTrainListOrderByDayMusicScore(date, studentId) : selectDayListByDate(date),
        selectSummaryWithDayAndUserId(date, studentId || useAppStore().userInfo.objectId),
      ])
      // a day without a summary counts as one without practice
      runs.value = total ? found.map(listed) : []
      summary.value = total
    } catch (error) {
      console.error('day list: ', error)
      dialogs.toast('查询数据有误,请重试', { ms: 1000 })
      runs.value ??= []
    }
  }
  return { runs, summary, load }
}
