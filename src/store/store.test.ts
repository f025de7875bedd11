/*
 * Runs the stores together through their common entry, with the phone's storage beside them. It
 * covers what signing out clears, what a new login overwrites, the defaults of a camp member, the
 * refresh marks that answer once, and how the calendar files items by month. The stores are filled
 * only through their actions, and the results are read from their state or from storage.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it } from 'vitest'
import { storage } from '@/phone'
import { getRefresh, registeRefresh, useAppStore, useCalenderStore, useTaskStore, useUserStore } from '.'

const user = {
  objectId: 'u1',
  nickName: '小雨',
  avatarUrl: '/a.png',
  mobilePhoneNumber: '13812345678',
  unionId: '',
  deviceID: '',
  role: '2',
}
const roomUser = { objectId: 'r1', unionId: '', nickName: '小雨', avatarUrl: '', phone: '' }

// A new Pinia for each test, so no state passes from one to the next. Being active, it also lets
// the stores be used outside a component.
beforeEach(() => setActivePinia(createPinia()))

describe('the signed-in user', () => {
  it('is told to the web views, and gone from everywhere after signing out', () => {
    const app = useAppStore()
    // Taken as text before anything is set. The state objects are live, so a reference kept here
    // would change along with them and equal itself in the end.
    const initial = JSON.stringify([useTaskStore().$state, useUserStore().$state])
    app.setUserInfo(user)
    app.setMusicRoomUserInfo(roomUser)
    app.setCampMember({ objectId: 'm1' })
    useUserStore().setBmobUserInfo({ objectId: 'l1' })
    // Written straight to storage, as is the notice below, since signing out has to remove these
    // keys too.
    storage.set('SESSION_TOKEN', 'secret')
    useTaskStore().setCampRelation({ objectId: 'm1', remarkName: '小雨' })
    storage.set('CAMP_NOTICE', [{ campId: 'c', date: '2021-03-05' }])
    // Setting the user has also stored it under this key, whole.
    expect(storage.get('TOLV_USER_INFO')).toEqual(user)

    app.logout()
    expect(app.userInfo).toMatchObject({ objectId: '', nickName: '默认用户' })
    // `toMatchObject` passes over additional fields, so the absence of this one needs a check of
    // its own.
    expect(app.userInfo).not.toHaveProperty('personInfo')
    expect([app.musicRoomUser.objectId, app.campMemberInfo.objectId]).toEqual(['', ''])
    // Both stores are back at their first state, including the camp relation and the backend login
    // set above.
    expect(JSON.stringify([useTaskStore().$state, useUserStore().$state])).toBe(initial)
    const keys = ['SESSION_TOKEN', 'TOLV_USER_INFO', 'MUSIC_ROOM_USER_INFO', 'CAMP_NOTICE'] as const
    expect(keys.map((key) => storage.get(key))).toEqual([null, null, null, null])
  })

  it('keeps nothing of the login before', () => {
    const { setBmobUserInfo } = useUserStore()
    setBmobUserInfo({ username: 'old', authData: { weapp: { openid: 'o', session_key: 's' } } })
    // An empty answer must overwrite every login field with its default; merging only the fields
    // that came would leave "old" and both keys in place.
    setBmobUserInfo({})
    expect(useUserStore().bmobUserinfo).toMatchObject({ username: '', openid: '', session_key: '' })
  })
})

it('fills the missing fields of a camp member with empty texts', () => {
  // `code` is there but undefined, which a plain spread over the defaults would let through. It
  // has to end as an empty text, like the fields that aren't given.
  useAppStore().setCampMember({ objectId: 'm1', code: undefined })
  const others = { boardRoomUUID: '', code: '', status: '', musicianTag: '', name: '' }
  expect(useAppStore().campMemberInfo).toEqual({ objectId: 'm1', ...others })
})

describe('page refresh', () => {
  it('answers once, with the parts of the last caller', () => {
    registeRefresh('music-camp', true, ['course'])
    // The second call replaces the parts of the first instead of adding to them, hence "record"
    // alone.
    registeRefresh('music-camp', true, ['record'])
    expect(getRefresh('music-camp')).toEqual({ state: true, components: ['record'] })
    // The first question has set the mark to false and emptied its parts.
    expect(getRefresh('music-camp')).toEqual({ state: false, components: [] })
  })

  it('knows nothing of an empty key', () => {
    // An empty key is turned away before an entry is made, so there is nothing to find.
    registeRefresh('', true)
    expect(getRefresh('')).toEqual({ state: false, components: [] })
  })
})

describe('calendar', () => {
  // October to February: one month on either side of the item below, and the turn of the year in
  // between.
  const months = [
    [2021, 10],
    [2021, 11],
    [2021, 12],
    [2022, 1],
    [2022, 2],
  ].map(([year, month]) => ({ year: year!, month: month! }))
  // The end carries a time, which must not matter when months are compared.
  const item = { objectId: 'i', startDate: '2021-11-28', endDate: '2022-01-03 10:00:00' }
  const loaded = () => {
    const calendar = useCalenderStore()
    // Each month gets a copy and an array of its own, so the tests don't fill the shared list.
    for (const month of months) calendar.addMonthData({ ...month, data: [] })
    return calendar
  }

  it('shows an item in every month that it touches', () => {
    const calendar = loaded()
    const counts = () => calendar.srcData.map((month) => month.data.length)
    calendar.addScheduleItem(item)
    expect(counts()).toEqual([0, 1, 1, 1, 0])
    calendar.modifyScheduleItem({ ...item, title: 'new' })
    // Index 3 is January 2022, the last month touched: the change reaches beyond the first month
    // that holds the item.
    expect(calendar.srcData[3]!.data[0]).toMatchObject({ title: 'new' })
    // An id that no month holds removes nothing.
    calendar.deleteScheduleItem('other')
    expect(counts()).toEqual([0, 1, 1, 1, 0])
    calendar.deleteScheduleItem('i')
    expect(counts()).toEqual([0, 0, 0, 0, 0])
  })

  it('drops the drawn months of an item, over the end of a year', () => {
    const calendar = useCalenderStore()
    for (const month of months) calendar.addRenderCalendarData(month)
    calendar.delRenderCalendarData(item)
    // November, December and January are gone; October and February, which the item doesn't touch,
    // stay in their order.
    expect(calendar.renderCalendarData.map((month) => month.month)).toEqual([10, 2])
  })

  it('holds one subscription per user and schedule', () => {
    const calendar = useCalenderStore()
    const relation = (objectId: string, userId: string) => ({ objectId, userId, scheduleInfo: { objectId: 's' } })
    // The third has the user and schedule of the first, so it replaces it and stands last: "2",
    // then "3".
    for (const [id, who] of [
      ['1', 'a'],
      ['2', 'b'],
      ['3', 'a'],
    ] as const)
      calendar.addSubscribeCalenderRelation(relation(id, who))
    expect(calendar.subscribeCalender.relations.map((r) => r.objectId)).toEqual(['2', '3'])
  })
})
