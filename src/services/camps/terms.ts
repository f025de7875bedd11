import { CAMP_APP_TYPE } from '@/data/camps'
import type { Range } from '@/data/rows'
import { answer, pointer, type Where } from '../request'

export const toUser = (id: string) => pointer('appUserInfo', id)
export const toCamp = (id: string) => pointer('musicCamp', id)
export const toCourse = (id: string) => pointer('course', id)
export const toMember = (id: string) => pointer('campMember', id)
export const toLesson = (id: string) => pointer('appointmentLesson', id)

/** What lists of people show of each; who has no name is called by the number. */
export const SHOWN = 'nickName|avatarUrl|mobilePhoneNumber'

/** Camps of this app: also those without a type, and those of a type that nobody knows yet. */
export const ownCamps: Where<'musicCamp'> = {
  $or: [
    { appType: { $exists: false } },
    { appType: { $ne: 'music-assistant' } },
    { appType: { $in: [...CAMP_APP_TYPE.tolv] } },
  ],
}

export type AppType = '' | 'tolv' | 'assistant'
/** Of lists that are chosen by the app that a camp belongs to. */
export const campsOf = (appType: AppType): Where<'musicCamp'> =>
  appType === 'assistant' ? { appType: { $in: [...CAMP_APP_TYPE.assistant] } } : ownCamps

export const PAGE = 10
/** A list of which one page was read. */
export interface PageDetail {
  /** Pages in all. */
  total: number
  current: number
  /** Rows in all. */
  count: number
}
export const pageDetailOf = (current: number, count: number): PageDetail => ({
  total: Math.ceil(count / PAGE),
  current,
  count,
})

/** A page of what all camps have on a day. */
export async function pageOfDay<T>(page: number, read: (range: Range) => Promise<{ results: T[]; count: number }>) {
  const found = await answer(async () => {
    const { results, count } = await read({ limit: PAGE, skip: PAGE * (page - 1) })
    return results && { results, count }
  })
  if (found.code !== '0000') return found.code === '0001' ? { ...found, info: '没有找到课表' } : found
  return { ...found, data: found.data.results, pageDetail: pageDetailOf(page, found.data.count) }
}
