import type { Take } from '@/practice'

/** All that was recorded in a visit, the latest first. */
export const takesToHear = (takes: Take[]) =>
  [...takes].sort((a, b) => (a.recordEndTime < b.recordEndTime ? 1 : a.recordEndTime > b.recordEndTime ? -1 : 0))
