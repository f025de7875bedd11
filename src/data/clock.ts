import { HOUR, MINUTE } from './durations'

let ahead = 0
/** How many milliseconds the server's clock is ahead of this phone's, which may be a day wrong. */
export const setAhead = (milliseconds: number) => void (ahead = milliseconds)

/** A moment of the phone's clock as the server's has it. */
export const corrected = (moment: Date) => new Date(moment.getTime() + ahead)
/**
 * For whatever has a day or a time: lessons, notices, practice. What only measures how long something takes goes by the
 * phone's clock.
 */
export const now = () => corrected(new Date())

/** Days and times that people agree on are texts of one wall clock, wherever the phone is. It has no summer time. */
export const ZONE = 'Asia/Shanghai'
const AHEAD_OF_UTC = 8 * HOUR

/** The moment of "2026-05-04 16:00". */
export const momentOf = (text: string) => new Date(Date.parse(`${text.replace(' ', 'T')}Z`) - AHEAD_OF_UTC)
/** What that wall clock shows now: "2026-05-04 16:00:00". */
export const currentTime = () => new Date(now().getTime() + AHEAD_OF_UTC).toISOString().slice(0, 19).replace('T', ' ')
export const currentDay = () => currentTime().slice(0, 10)

/** Stands behind a lesson's time, and behind a refusal that goes by it, where the phone's own clock shows another. */
export const zoneNote = () => (now().getTimezoneOffset() * MINUTE === -AHEAD_OF_UTC ? '' : '（北京时间）')
