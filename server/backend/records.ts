import { toDate } from '../../src/data/dates'
import { HOUR } from '../../src/data/durations'
import { lessonStart } from '../../src/data/lessons'
import { columnsOf } from './entries'
import type { Rows } from './rows'
import type { AnyTable, Row } from './tables'
import { nextMoment } from './time'

const SAME_LESSON = 6 * HOUR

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
  for (const { row: record, created } of rows.having('lessonRecord', lesson.objectId)) {
    const { objectId, isTaught, commentByTeacher, status } = record
    const isGone = lesson.status === 'delete' || isBefore(record, lesson)
    const isEmpty = isTaught === false && !commentByTeacher && !rows.having('lessonRating', objectId).length
    if (isGone && isEmpty && status !== 'delete')
      rows.put('lessonRecord', objectId, { ...columnsOf(record), status: 'delete' }, created, nextMoment())
  }
}
