import { formatDate } from './dates'

let ahead = 0
/** How many milliseconds the server's clock is ahead of this phone's, which may be a day wrong. */
export const setAhead = (milliseconds: number) => void (ahead = milliseconds)

/** Now, for whatever people agree on with others: lessons, notices. What the phone keeps for itself goes by its own clock. */
export const now = () => new Date(Date.now() + ahead)
export const currentDay = () => formatDate(now())
