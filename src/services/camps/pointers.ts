// What the queries of camps have in common.
import { CAMP_APP_TYPE } from '@/data/camps'
import { pointer, type Where } from '../request'

export const toUser = (id: string) => pointer('appUserInfo', id)
export const toCamp = (id: string) => pointer('musicCamp', id)
export const toCourse = (id: string) => pointer('course', id)
export const toMember = (id: string) => pointer('campMember', id)
export const toLesson = (id: string) => pointer('appointmentLesson', id)

/** What lists of people show of each; who has no name is called by the number. */
export const SHOWN = 'nickName|avatarUrl|mobilePhoneNumber'

/** Camps of this app: also those without a type, and those of a type that nobody knows yet. */
export const ownCamps: Where<'musicCamp'> = { appType: { $ne: 'music-assistant' } }

export type AppType = '' | 'tolv' | 'assistant'
/** Of lists that are chosen by the app that a camp belongs to. */
export const campsOf = (appType: AppType): Where<'musicCamp'> =>
  appType === 'assistant' ? { appType: { $in: [...CAMP_APP_TYPE.assistant] } } : ownCamps

/** Only once it has students is an open slot somebody's lesson. */
export const withStudents = { studentIdList: { $exists: true, $ne: [] } } satisfies Where<'appointmentLesson'>
