import { ref, shallowRef } from 'vue'
import { worked } from '@/data/worked'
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
import { bringDay } from '@/services/sync'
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

interface Day {
  found: DayRun[]
  total?: SummaryRow
}
/** Older runs are kept without their takes, and those of another phone may not be here yet. */
const isWhole = ({ found, total }: Day) =>
  !total || (found.length >= Number(total.sumCount) && found.every((run) => run.recordHistory))

async function read(date: string, studentId?: string): Promise<Day> {
  const [found, [total]] = await Promise.all([
    studentId ? searchStudentTrainListOrderByDayMusicScore(date, studentId) : selectDayListByDate(date),
    selectSummaryWithDayAndUserId(date, studentId || useAppStore().userInfo.objectId),
  ])
  return { found, total }
}

const PATIENCE = 8000
const isBrought = (date: string, studentId?: string) => worked(bringDay(date, studentId))

/** The runs of one day, the latest first, and what they come to. */
export function useDay() {
  const runs = shallowRef<ListedRun[]>()
  const summary = shallowRef<SummaryRow>()
  /** What this phone lacks of the day can't be had without a line. */
  const isOffline = ref(false)
  let last = 0
  /** The page reads again whenever something arrives: a slow line isn't asked a second time for that. */
  let bringing: Promise<boolean> | undefined

  /** Of the signed-in user, unless a student is named. What isn't on this phone yet comes from the server. */
  async function load(date: string, studentId?: string) {
    const mine = ++last
    try {
      let day = await read(date, studentId)
      const arrival = studentId && runsOnTheirWay(studentId)
      if (arrival) {
        if (day.found.length) show(day)
        await arrival
        day = await read(date, studentId)
      }
      if (mine !== last) return
      if (isWhole(day)) {
        isOffline.value = false
        return show(day)
      }
      if (day.found.length) show(day)
      else {
        // the page says that it loads
        runs.value = undefined
        isOffline.value = false
      }
      // it may still come
      const patience = setTimeout(() => {
        if (mine === last) isOffline.value = true
      }, PATIENCE)
      const isHere = await (bringing ??= isBrought(date, studentId).finally(() => (bringing = undefined)))
      clearTimeout(patience)
      day = await read(date, studentId)
      if (mine !== last) return
      isOffline.value = !isHere
      show(day)
    } catch (error) {
      console.error('day list: ', error)
      dialogs.toast('查询数据有误,请重试', { ms: 1000 })
      runs.value ??= []
    }
  }

  function show({ found, total }: Day) {
    // a day without a summary counts as one without practice
    runs.value = total ? found.map(listed) : []
    summary.value = total
  }
  return { runs, summary, isOffline, load }
}
