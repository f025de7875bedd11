import { shallowRef } from 'vue'
import { dialogs } from '@/phone'
import { getMusicNameById } from '@/services/catalogue'
import {
  searchStudentTrainListOrderByDayMusicScore,
  selectDayListByDate,
  selectSummaryWithDayAndUserId,
  takesOf,
  type DayRun,
  type SummaryRow,
  type Take,
} from '@/practice'
import { runsOnTheirWay } from '@/services/relations'
import { useAppStore } from '@/store'

export interface ListedRun extends DayRun {
  name: string
  takes: Take[]
}

const listed = (run: DayRun): ListedRun => ({
  ...run,
  name: run.musicScoreName || getMusicNameById(run.musicScoreId),
  takes: takesOf(run.recordHistory),
})

/** The runs of one day, the latest first, and what they come to. */
export function useDay() {
  const runs = shallowRef<ListedRun[]>()
  const summary = shallowRef<SummaryRow>()

  /** Of the signed-in user, unless a student is named: a student's runs may still be on their way to this phone. */
  async function load(date: string, studentId?: string) {
    const arrival = studentId && runsOnTheirWay(studentId)
    await read(date, studentId, !!arrival)
    if (!arrival) return
    await arrival
    await read(date, studentId)
  }

  async function read(date: string, studentId?: string, isEarly = false) {
    try {
      const [found, [total]] = await Promise.all([
        studentId ? searchStudentTrainListOrderByDayMusicScore(date, studentId) : selectDayListByDate(date),
        selectSummaryWithDayAndUserId(date, studentId || useAppStore().userInfo.objectId),
      ])
      if (isEarly && !found.length) return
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
