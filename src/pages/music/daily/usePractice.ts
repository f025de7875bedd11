import { shallowRef } from 'vue'
import { formatDate } from '@/data/dates'
import { errorJSON } from '@/data/values'
import { getMusicNameById, matchTrainScore } from '@/services/catalogue'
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
  best: matchTrainScore(total.score),
  minutes: total.stayTime,
  count: total.count,
})
export type PractisedPiece = ReturnType<typeof practisedPiece>

/** The last day on which the user practised; today, without figures, when that brought nothing at the chosen level. */
async function lastDay() {
  const [total] = await selectLastdayTrainTotalDate()
  if (total?.trainStartDate) {
    const date = total.trainStartDate.slice(0, 10)
    return { date, shownDate: date, best: matchTrainScore(total.score), time: `${total.stayTime}m` }
  }
  const now = new Date()
  const shownDate = [now.getFullYear(), now.getMonth() + 1, now.getDate()].join('-')
  return { date: formatDate(now), shownDate, best: '--', time: '--' }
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
      await load()
      await syncLocalDataToBmob()
      await syncBmobSummaryToLocal(getCrntUserId())
    } catch (error) {
      console.error('daily: ', errorJSON(error))
    }
  }
  return { practice, load, synchronise }
}
