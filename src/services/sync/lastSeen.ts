import { _selectSpecialInfo, updateSpecialInfos } from '@/practice'

/** Of the older runs: the day from which on others have come. */
type Table = 'musicTrain' | 'SummaryList' | 'olderRuns'

/**
 * The last change on the server that a pull of the user's rows has brought here; empty before the first. The rows held
 * here don't tell: sending one makes it newer than what other phones have sent meanwhile.
 */
export const lastSeen = (table: Table, userId: string) => _selectSpecialInfo(labelOf(table, userId))

export const keepLastSeen = (table: Table, ...seen: [userId: string, updatedAt: string][]) =>
  updateSpecialInfos(seen.map(([userId, updatedAt]) => [labelOf(table, userId), updatedAt]))

const labelOf = (table: Table, userId: string) => `lastSeen ${table} ${userId}`
