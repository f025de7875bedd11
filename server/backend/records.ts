import { toDate } from '../../src/data/dates'
import { lessonStart } from '../../src/data/lessons'
import type { Rows } from './rows'
import type { AnyTable, Row } from './tables'

const SAME_LESSON = 6 * 3_600_000

/** Whether a record was begun before the lesson was put off, mostly to another day. */
export const isBefore = ({ startDate, createdAt }: Row<'lessonRecord'>, lesson: Row<'appointmentLesson'>): boolean =>
  lessonStart(lesson).getTime() - toDate(startDate?.iso ?? createdAt).getTime() > SAME_LESSON

/**
 * When a lesson is called off or put off, somebody may have waited for it. That is nothing to keep, unless they have written
 * about it.
 */
export function dropRecords(table: AnyTable, row: Row, rows: Rows) {
  if (table !== 'appointmentLesson') return
  const lesson = row as Row<typeof table>
  for (const { row, created } of rows.having('lessonRecord', lesson.objectId)) {
    const { objectId, createdAt: _created, updatedAt: _updated, ...record } = row as Row<'lessonRecord'>
    const isGone = lesson.status === 'delete' || isBefore(row as Row<'lessonRecord'>, lesson)
    const isEmpty =
      record.isTaught === false && !record.commentByTeacher && !rows.having('lessonRating', objectId).length
    if (isGone && isEmpty && record.status !== 'delete')
      rows.put('lessonRecord', objectId, { ...record, status: 'delete' }, created, new Date())
  }
}
