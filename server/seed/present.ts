import { pointer } from '../../src/data/backend'
import { OFFICIAL_CAMP } from '../../src/data/camps'
import { formatDate, formatNumber } from '../../src/data/dates'
import { MINUTE } from '../../src/data/durations'
import { lessonStart, slotsOf, weekOf } from '../../src/data/lessons'
import type { Row, Store } from '../backend/store'
import { dayAt } from './days'
import { rowId } from './ids'
import { lessonOf, openHours } from './lessons'

const EVERY = 10 * MINUTE
const LENGTH = 120 * MINUTE
/** A lesson with less time left is no longer one to show. */
const LEAST = 15 * MINUTE

/** Keeps the example world in the present for as long as the server runs. Answers how to end that. */
export function keepPresent(store: Store): () => void {
  seedPresent(store)
  const timer = setInterval(() => {
    try {
      seedPresent(store)
    } catch (error) {
      console.error(error)
    }
  }, EVERY).unref()
  return () => clearInterval(timer)
}

/**
 * Adds the lessons that there should always be, and today's notice. Their ids hold the date, so what exists is left
 * alone, also when people have moved or cancelled it.
 */
export function seedPresent(store: Store, now = new Date()) {
  const has = (id: string) => !!store.get('appointmentLesson', id)
  const add = (objectId: string, plan: Plan) => {
    const isTaught = !plan.course || store.get('course', plan.course)
    if (isTaught && !has(objectId)) store.create('appointmentLesson', lessonOf(store, plan), { objectId, created: now })
  }
  store.together(() => {
    for (const make of [lessonUnderWay, lessonsToCome, openSlots, lessonsOfToday, noticeOfToday])
      make({ store, now, has, add })
  })
}

type Plan = Parameters<typeof lessonOf>[1]
interface Present {
  store: Store
  now: Date
  has(lesson: string): boolean
  /** Unless it exists, or its course was removed. */
  add(lesson: string, plan: Plan): void
}

/** 林老师 with 小雨. */
const OF_TWO: Omit<Plan, 'start'> = { course: 'course0001', students: ['student001'], lessonType: 'single' }

const digits = (...values: number[]) => values.map(formatNumber).join('')
/** "b270131" and three digits. */
const idOf = (kind: string, day: Date, number: number) =>
  rowId(kind + digits(day.getFullYear() % 100, day.getMonth() + 1, day.getDate()), number)

function lessonUnderWay({ store, now, has, add }: Present) {
  const last = Math.floor(now.getTime() / EVERY) * EVERY
  const starts = Array.from({ length: LENGTH / EVERY }, (_, i) => new Date(last - i * EVERY))
  const shown = starts.filter(
    (start) => now.getTime() - start.getTime() <= LENGTH - LEAST && start.getDate() === now.getDate(),
  )
  const ids = shown.map(
    (start) => `n${digits(start.getMonth() + 1, start.getDate(), start.getHours(), start.getMinutes())}1`,
  )
  if (ids.some((id) => has(id))) return

  const where = { teacherIdList: 'teacher001', objectId: { $regex: '^n\\d{9}$' } }
  const before = store.find('appointmentLesson', { where, limit: 500 })
  for (const lesson of before) if (isUntouched(store, lesson)) store.remove('appointmentLesson', lesson.objectId)
  add(ids[0]!, { start: shown[0]!, length: LENGTH / MINUTE, ...OF_TWO })
}

/** Nobody has entered or changed it. */
function isUntouched(store: Store, { objectId, createdAt, updatedAt }: Row<'appointmentLesson'>) {
  const where = { lesson: pointer('appointmentLesson', objectId) }
  const traces = (['lessonLog', 'lessonRecord'] as const).flatMap((table) => store.find(table, { where, limit: 1 }))
  return createdAt === updatedAt && !traces.length
}

function lessonsToCome({ now, has, add }: Present) {
  const hours = [5, 4, 3, 2, 1].map((ahead) => {
    const start = new Date(now.getTime() + ahead * 60 * MINUTE)
    start.setMinutes(0, 0, 0)
    return { start, id: idOf('b', start, start.getHours() * 10 + 1) }
  })
  // too late to cancel, for as long as it has not begun
  if (!hours.some(({ id }) => has(id))) add(hours[0]!.id, { start: hours[0]!.start, ...OF_TWO })

  /** One a few days ahead, unless there is one on a day before that. */
  const ahead = (days: number, number: number, time: string, plan: Omit<Plan, 'start'>) => {
    const starts = Array.from({ length: days }, (_, i) => dayAt(i + 1, time, now))
    const ids = starts.map((start) => idOf('b', start, number))
    if (!ids.some((id) => has(id))) add(ids.at(-1)!, { start: starts.at(-1)!, lessonType: 'single', ...plan })
  }
  ahead(2, 2, '17:30', { course: 'course0002', students: ['student001'] })
  const ensemble = ['student001', 'student005', 'student006']
  ahead(3, 3, '18:00', { course: 'course0005', students: ensemble, length: 60 })

  for (const weeks of [0, 1, 2, 3]) {
    const saturday = dayAt(6 - now.getDay() + 7 * weeks, '10:00', now)
    const plan: Plan = { start: saturday, course: 'course0007', students: ['student001'], lessonType: 'many' }
    add(idOf('b', saturday, 4), plan)
  }
}

/** What a few of 林老师's slots hold; the others are free. */
const TAKEN: Record<string, Omit<Plan, 'start'>> = {
  '3 16:00': { course: 'course0001', students: ['student005'] },
  '3 16:30': { course: 'course0001', students: ['student006'], volume: 2 },
  '3 17:00': { course: 'course0005', allStuInCourse: true },
}

function openSlots({ now, add }: Present) {
  const today = formatDate(now)
  const slots = [...slotsOf(openHours(), weekOf(today)), ...slotsOf(openHours(), weekOf(today, 'next'))]
  for (const slot of slots) {
    const start = lessonStart(slot)
    const number = start.getHours() * 10 + start.getMinutes() / 10
    add(idOf('s', start, number), { start, ...TAKEN[`${start.getDay()} ${slot.lessonStartTime}`] })
  }
}

/** A full day of the camp, for lists of several pages, and a lesson of a camp that belongs to another app. */
function lessonsOfToday({ now, add }: Present) {
  for (let i = 1; i <= 12; i++) {
    const odd = i % 2 === 1
    add(idOf('d', now, i), {
      start: dayAt(0, `${7 + i}:00`, now),
      teacher: odd ? 'teacher002' : 'teacher003',
      course: odd ? 'course0002' : 'course0008',
      students: i === 5 ? ['pupil00005', 'pupil00007'] : [rowId('pupil', i)],
      lessonType: i === 8 ? 'many' : 'single',
    })
  }
  const other = { teacher: 'teacher003', course: 'course0011', students: ['student005'] }
  add(idOf('d', now, 13), { start: dayAt(0, '15:00', now), ...other })
}

function noticeOfToday({ store, now }: Present) {
  const objectId = `notice${digits(now.getMonth() + 1, now.getDate())}`
  if (store.get('musicTaskAnswer', objectId)) return
  // MMDD never begins with two zeros: the notices of `homework.ts` stay
  const campInfo = pointer('musicCamp', OFFICIAL_CAMP.objectId)
  const where = { campInfo, objectId: { $regex: '^notice(?!00)' } }
  for (const { objectId, createdAt, updatedAt } of store.find('musicTaskAnswer', { where }))
    if (createdAt === updatedAt) store.remove('musicTaskAnswer', objectId)
  store.create(
    'musicTaskAnswer',
    {
      type: 'schedule',
      campInfo,
      student: pointer('appUserInfo', 'teacher002'),
      text: '今天的课照常进行。请提前五分钟进教室，把乐器调好音。',
      image: [],
      video: { url: '' },
      audio: { url: '' },
      isTopping: '',
      status: 'valid',
    },
    { objectId, created: now },
  )
}
