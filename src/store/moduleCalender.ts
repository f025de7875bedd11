/*
 * Files schedule items under the months they touch, and keeps the months to be drawn and the
 * subscriptions in lists of their own. Months have to be added before items: an item goes only
 * into the months that are there at that moment. Whether an item belongs to a month is decided by
 * one comparison, which serves both the filing and the dropping of drawn months.
 */
import { defineStore } from 'pinia'
import { formatNumber } from '@/data/dates'
import { deepClone } from '@/data/values'

interface Month {
  year: number
  month: number // from 1
}
/** Dates are "YYYY-MM-DD", possibly with a time behind. */
interface ScheduleItem {
  objectId: string
  startDate: string
  endDate: string
  [field: string]: unknown
}
interface Subscription {
  objectId: string
  userId: string
  scheduleInfo: { objectId: string }
  [field: string]: unknown
}
type Fields = Record<string, unknown>

/**
 * A function, so that each call makes new arrays and objects. It serves as the first state and
 * again as the reset, and `acceptSchedule` stands outside it: `initStore` leaves that one as it
 * is.
 */
const noCalendar = () => ({
  srcData: [] as (Month & { data: ScheduleItem[] })[],
  renderCalendarData: [] as (Month & Fields)[],
  monthViewList: [] as unknown[],
  calenderConfig: {} as Fields,
  subscribeCalender: { relations: [] as Subscription[], relationsAvatar: [] as unknown[] },
})

/** Whether any day of the month lies within the item. */
const touches = ({ startDate, endDate }: ScheduleItem, { year, month }: Month) => {
  // The comparison is one of texts, so the month needs two digits: "2022-1" would sort after
  // "2022-01".
  const key = `${year}-${formatNumber(month)}`
  // Cut to seven characters, day and time no longer count. An item from 2021-11-28 to 2022-01-03
  // spans "2021-11" to "2022-01": December lies within, February doesn't.
  return startDate.slice(0, 7) <= key && key <= endDate.slice(0, 7)
}

/** Months of a schedule calendar, which no page shows. The calendar of practice is `components/calender`. */
export const useCalenderStore = defineStore('moduleCalender', {
  state: () => ({ ...noCalendar(), acceptSchedule: {} as Fields }),
  actions: {
    initStore() {
      Object.assign(this, noCalendar())
    },
    updateCalenderConfig(config: Fields) {
      this.calenderConfig = config
    },
    setMonthViewList(list: unknown[]) {
      this.monthViewList = list
    },
    addMonthData(month: Month & { data: ScheduleItem[] }) {
      this.srcData.push(month)
    },
    addScheduleItem(item: ScheduleItem) {
      // An item over several months is pushed into each of them.
      for (const month of this.srcData) if (touches(item, month)) month.data.push(item)
    },
    deleteScheduleItem(objectId: string) {
      for (const month of this.srcData) month.data = month.data.filter((item) => item.objectId !== objectId)
    },
    // Replaces the item wherever its id is already filed, with a clone for each month. An unknown
    // id changes nothing.
    modifyScheduleItem(changed: ScheduleItem) {
      for (const month of this.srcData)
        month.data = month.data.map((item) => (item.objectId === changed.objectId ? deepClone(changed) : item))
    },
    addRenderCalendarData(month: Month & Fields) {
      this.renderCalendarData.push(month)
    },
    delRenderCalendarData(item: ScheduleItem) {
      // Takes out whole months, not just the item.
      this.renderCalendarData = this.renderCalendarData.filter((month) => !touches(item, month))
    },
    clearAllCalendarData() {
      this.renderCalendarData = []
    },
    setAcceptScheduleData(schedule: Fields) {
      this.acceptSchedule = schedule
    },
    clearAcceptScheduleData() {
      this.acceptSchedule = {}
    },
    addSubscribeCalenderRelation(added: Subscription) {
      // One relation for each pair of user and schedule: the new one takes the place of the old
      // and goes to the end.
      const others = this.subscribeCalender.relations.filter(
        (old) => old.userId !== added.userId || old.scheduleInfo.objectId !== added.scheduleInfo.objectId,
      )
      this.subscribeCalender.relations = [...others, added]
    },
    delSubcribeCalenderRelation(objectId: string) {
      const { subscribeCalender } = this
      // The id is that of the relation itself, not of its schedule.
      subscribeCalender.relations = subscribeCalender.relations.filter((relation) => relation.objectId !== objectId)
    },
    setRelationsAvatar(list: unknown[]) {
      this.subscribeCalender.relationsAvatar = list
    },
  },
})
