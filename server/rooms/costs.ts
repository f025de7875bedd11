import { pointer } from '../../src/data/backend'
import { isPaidByTime, OFFICIAL_CAMP } from '../../src/data/camps'
import { toDate } from '../../src/data/dates'
import { MINUTE } from '../../src/data/durations'
import { lessonEnd, lessonStart, overlap, SLOT_LENGTH } from '../../src/data/lessons'
import type { Row, Store } from '../backend/store'
import { visitsOf } from '../people/attendance'
import { recordsOf } from './lessons'

type Lesson = Row<'appointmentLesson'>

/** Who is heard in a room, and under which login. */
export interface Caller {
  user: string
  login: string
}
/**
 * A lesson is held once a teacher and a student have heard each other while it ran: it costs that student one. `calls` are
 * pairs of people, each both ways.
 */
export function chargeHeld(store: Store, lessonId: string, calls: [Caller, Caller][], now: number) {
  const lesson = store.get('appointmentLesson', lessonId)
  if (!lesson?.course || lesson.status === 'delete') return
  if (now < lessonStart(lesson).getTime() || now > lessonEnd(lesson).getTime()) return
  for (const student of lesson.studentIdList) {
    const [call] = calls.filter(([{ user }, other]) => user === student && lesson.teacherIdList.includes(other.user))
    if (call && !lesson.taughtIdList?.includes(student)) hold(store, lesson, call[0], now)
  }
}

const hasPaid = (store: Store, { objectId }: Lesson, student: string) =>
  !!store.get('_Charge', `${objectId}-${student}`)

/** Whoever reloads the page, or has lost their line, hasn't left the lesson yet. */
function isThere(store: Store, { objectId }: Lesson, user: string, now: number): boolean {
  const last = visitsOf(store, objectId, user).at(-1)
  return last?.type === 'room-in' || (!!last && now - toDate(last.createdAt).getTime() < 2 * MINUTE)
}

/**
 * Nobody has two lessons at once. Those of the same two are one meeting: it costs one, however often it stands in the
 * timetable, or in how many pieces that are shorter than any lesson. That of another teacher is held once the first one is
 * over, or its teacher has gone.
 */
function hold(store: Store, lesson: Lesson, { user: student, login }: Caller, now: number) {
  const { objectId, lessonDate, teacherIdList } = lesson
  const paid = store
    .all('appointmentLesson', { studentIdList: student, lessonDate })
    .filter((one) => hasPaid(store, one, student))
  const isSame = (one: Lesson) => one.teacherIdList.some((id) => teacherIdList.includes(id))
  const areIn = (one: Lesson) =>
    isThere(store, one, student, now) && one.teacherIdList.some((id) => isThere(store, one, id, now))
  if (paid.some((one) => !isSame(one) && now < lessonEnd(one).getTime() && areIn(one))) return

  store.update('appointmentLesson', objectId, { taughtIdList: { __op: 'AddUnique', objects: [student] } })
  const record = recordsOf(store, objectId).at(-1)
  if (record) store.update('lessonRecord', record.objectId, { isTaught: true })
  const whole = (one: Lesson) => ({ ...one, length: Math.max(one.length, SLOT_LENGTH) })
  if (paid.some((one) => isSame(one) && overlap(whole(one), whole(lesson)))) return
  const isTrial = isFree(store, lesson, student, login)
  store.create('_Charge', { at: new Date(now).toISOString() }, { objectId: `${objectId}-${student}` })
  if (isTrial) store.create('_Trial', {}, { objectId: login })
  else charge(store, lesson, student)
}

/**
 * Who has asked the makers for a trial lesson, or was invited to one, has the first lesson in their camp for nothing. That
 * is once for each login, whatever profile it has by then.
 */
function isFree(store: Store, { camp }: Lesson, student: string, login: string): boolean {
  if (camp?.objectId !== OFFICIAL_CAMP.objectId || store.get('_Trial', login)) return false
  const them = pointer('appUserInfo', student)
  const phone = store.get('appUserInfo', student)?.mobilePhoneNumber
  // nobody invites themselves
  const requests = [{ appUserInfo: them }, ...(phone ? [{ phone, formUser: { $ne: them } }] : [])]
  if (!requests.some((where) => store.find('auditionClass', { where, limit: 1 }).length)) return false
  return !store.all('appointmentLesson', { studentIdList: student, camp }).some((one) => hasPaid(store, one, student))
}

function charge(store: Store, lesson: Lesson, student: string) {
  const selection = selectionFor(store, lesson, student)
  const course = selection && store.get('course', selection.course.objectId)
  if (!selection || isPaidByTime(course)) return
  const owes = course?.payMode === 'pay-after-lesson'
  store.update('selectedCourse', selection.objectId, {
    status: 'valid',
    ...(owes
      ? { requirePayTimes: { __op: 'Increment', amount: 1 } }
      : { lessonBalanceTime: { __op: 'Increment', amount: -1 } }),
  })
}

/** What somebody has chosen, and pays the lesson by. */
function selectionFor(store: Store, { camp, course, teacherIdList, lessonType }: Lesson, student: string) {
  const chosen = (course: object) =>
    store.find('selectedCourse', {
      where: { student: pointer('appUserInfo', student), course },
      order: '-lessonBalanceTime,-updatedAt',
    })
  const isLive = ({ status }: Row<'selectedCourse'>) => status !== 'delete'
  // whoever gives a course up while a manager puts them into a lesson has it again
  const selections = chosen(course!)
  const selection = selections.find(isLive) ?? selections[0]
  // of two who have booked an hour at once, for different courses, one may have left it
  const others = { $inQuery: { className: 'course', where: { camp, teacherIdList: { $in: teacherIdList } } } }
  return selection ?? (lessonType ? undefined : chosen(others).find(isLive))
}
