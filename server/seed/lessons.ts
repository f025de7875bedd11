// Lessons to try the app with.
import { pointer, type CourseDay, type Lesson } from '../../src/data/backend'
import { formatDate, formatTime } from '../../src/data/dates'
import type { Store } from '../backend/store'
import { dayAt } from './days'
import { rowId } from './ids'
import { personIn } from './members'

/** When 林老师 can be booked: every day from 16:00 to 20:00. */
export const openHours = (): CourseDay[] =>
  Array.from({ length: 7 }, (_, day) => ({
    weekDay: day + 1,
    list: Array.from({ length: 9 }, (_, i) => ({
      lessonStartTime: `${16 + Math.floor(i / 2)}:${i % 2 ? '30' : '00'}`,
      volume: 1,
    })),
  }))

interface Plan extends Partial<Pick<Lesson, 'length' | 'volume' | 'lessonType' | 'allStuInCourse'>> {
  start: Date
  teacher?: string
  /** An open slot has none. */
  course?: string
  students?: string[]
}

/** A lesson's columns, as the app writes them. */
export function lessonOf(
  store: Store,
  { start, teacher = 'teacher001', course, students = [], ...given }: Plan,
): Lesson {
  const camp = course && store.get('course', course)?.camp
  const people = (ids: string[]) => ids.map((id) => personIn(store, id, camp ? camp.objectId : undefined))
  return {
    lessonDate: formatDate(start),
    lessonStartTime: formatTime(start).slice(0, 5),
    length: 30,
    volume: Math.max(1, students.length),
    memberCount: students.length,
    teacherIdList: [teacher],
    teacherInfoList: people([teacher]),
    studentIdList: students,
    studentInfoList: people(students),
    ...(camp && { camp, course: pointer('course', course) }),
    ...given,
  }
}

type Past = [days: number, time: string, course: number, ...students: string[]]

const YESTERDAY = ['08:00', '08:45', '09:30', '10:15', '11:00', '13:00', '13:45', '14:30', '15:15', '19:00', '19:45']

/** `lesson0001` … of 林老师; the first seven are 小雨's. */
export const PAST: Past[] = [
  [-1, '17:30', 1, 'student001'],
  [-3, '18:00', 1, 'student001'],
  [-8, '17:00', 1, 'student001'],
  [-10, '18:30', 2, 'student001'],
  [-15, '17:30', 1, 'student001'],
  [-17, '16:00', 5, 'student001', 'student005', 'student006', 'pupil00001'],
  [-22, '17:30', 4, 'student001'],
  ...YESTERDAY.map((time, i): Past => [-1, time, 2, rowId('pupil', 1 + 2 * (i % 6))]),
  ...[-26, -31, -38, -44, -51, -59].map((days, i): Past => [days, '19:00', 1, i % 2 ? 'student006' : 'student005']),
]

/** Lessons of the last two months. Those to come are made every day anew, by `present.ts`. */
export function seedLessons(store: Store) {
  PAST.forEach(([days, time, course, ...students], i) => {
    const start = dayAt(days, time)
    const lesson = lessonOf(store, { start, course: rowId('course', course), students })
    store.create('appointmentLesson', lesson, { objectId: rowId('lesson', i + 1), created: dayAt(days - 3) })
  })
}
