import { shallowRef } from 'vue'
import { keyOf } from '@/components/calender/month'
import { now } from '@/data/clock'
import { formatDate } from '@/data/dates'
import { errorJSON } from '@/data/values'
import { getMusicNameById, scoreOutOf } from '@/services/catalogue'
import { getCrntUserId } from '@/services/currentUser'
import { getTrainIndexStorage } from '@/services/files'
import { selectLastdayTrainList, selectLastdayTrainTotalDate, selectWeekTrainList, type PieceTotal } from '@/practice'
import { syncBmobDataToLocal, syncBmobSummaryToLocal, syncLocalDataToBmob } from '@/services/sync'
import { useAppStore } from '@/store'

const practisedPiece = (total: PieceTotal) => ({
  id: total.id,
  name: getMusicNameById(total.id),
  bars: total.minutiacount,
  mistakePitch: Number(total.mistakePitch),
  mistakeTempo: Number(total.mistakeTempo),
  best: scoreOutOf(total.score, total.possible),
  minutes: total.stayTime,
  count: total.count,
})
export type PractisedPiece = ReturnType<typeof practisedPiece>

/** The last day on which the user practised; today, without figures, when that brought nothing at the chosen level. */
async function lastDay() {
  const [total] = await selectLastdayTrainTotalDate()
  if (total?.trainStartDate) {
    const date = total.trainStartDate.slice(0, 10)
    return { date, shownDate: date, best: scoreOutOf(total.score, total.possible), time: `${total.stayTime}m` }
  }
  return { date: formatDate(now()), shownDate: keyOf(now()), best: '--', time: '--' }
}
export type LastDay = Awaited<ReturnType<typeof lastDay>>

async function chosenInstrument() {
  const chosen = await getTrainIndexStorage()
  const found = chosen && useAppStore().musicALLJSON.find(({ engName }) => engName === chosen.instrumentName)
  return found ? { name: found.name, picture: `/static/musician/${found.engName}.png` } : undefined
}

/** What the signed-in user practised of late at the chosen level. */
export function usePractice() {
  const practice = shallowRef<{
    day: LastDay
    dayPieces: PractisedPiece[]
    weekPieces: PractisedPiece[]
    instrument: Awaited<ReturnType<typeof chosenInstrument>>
  }>()

  async function load() {
    const [day, ofDay, ofWeek, instrument] = await Promise.all([
      lastDay(),
      selectLastdayTrainList(),
      selectWeekTrainList(),
      chosenInstrument(),
    ])
    practice.value = {
      day,
      dayPieces: ofDay.map(practisedPiece),
      weekPieces: ofWeek.map(practisedPiece),
      instrument,
    }
  }

  /** Brings the runs of the user's other phones here and sends theirs. */
  async function synchronise() {
    try {
      await syncBmobDataToLocal()
      await syncLocalDataToBmob()
      await syncBmobSummaryToLocal(getCrntUserId())
    } catch (error) {
      console.error('daily: ', errorJSON(error))
    }
  }
  return { practice, load, synchronise }
}
