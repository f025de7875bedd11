/*
 * Plays seedPresent at chosen moments of March 2027 and checks which lessons exist afterwards. The
 * store is real and seeded once for all tests; before each one the lessons of the four kinds that
 * seedPresent adds are removed. The first letter of an id tells the kind: n under way, b to come,
 * s slots, d today's.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { pointer } from '../../src/data/backend'
import { lessonEnd, lessonStart } from '../../src/data/lessons'
import { openStore, type Store } from '../backend/store'
import { readSettings } from '../ground/settings'
import { seedPresent } from './present'
import { seed } from './seed'

const dataDir = mkdtempSync(join(tmpdir(), 'present-'))
let store: Store

beforeAll(async () => {
  store = openStore({ dataDir })
  await seed(store, { ...readSettings({}), dataDir })
})
beforeEach(() =>
  store.together(() => {
    // Without this, lessons of an earlier test would count as existing and keep new ones from
    // being made.
    for (const { objectId } of find('^[nbds]')) store.remove('appointmentLesson', objectId)
  }),
)
// The store lets go of its files before their folder is deleted.
afterAll(() => {
  store.close()
  rmSync(dataDir, { recursive: true })
})

const find = (pattern: string) =>
  store.find('appointmentLesson', { where: { objectId: { $regex: pattern } }, limit: 500 })
/** Day and start of the lessons under way. */
const underWay = () => find('^n').map(({ lessonDate, lessonStartTime }) => `${lessonDate} ${lessonStartTime}`)
const at = (time: string) => seedPresent(store, new Date(`2027-03-${time}`))

// 15:45 is 105 minutes after 14:00, the last moment at which 15 of the 120 are left. A new lesson
// starts at the last full ten minutes, so 15:46 gives 15:40.
it.each([
  ['keeps the one that has 15 minutes left', ['10T14:07', '10T15:45'], ['2027-03-10 14:00']],
  [
    'makes the next after 106 minutes; the one before, which nobody entered, goes',
    ['10T14:00', '10T15:46'],
    ['2027-03-10 15:40'],
  ],
  ['begins anew after midnight, since lists start with today', ['10T23:58', '11T00:04'], ['2027-03-11 00:00']],
])('a lesson is always under way: %s', (_, times, lessons) => {
  times.forEach(at)
  expect(underWay()).toEqual(lessons)
})

it('keeps a lesson that somebody has entered', () => {
  at('10T14:00')
  const lesson = pointer('appointmentLesson', find('^n')[0]!.objectId)
  store.create('lessonLog', { user: pointer('appUserInfo', 'student001'), lesson, type: 'room-in' })
  // Three hours later the first lesson is over, and only its log entry saves it from removal.
  at('10T17:00')
  expect(underWay()).toEqual(['2027-03-10 14:00', '2027-03-10 17:00'])
})

it('leaves moved and cancelled lessons alone, and makes no second one in their place', () => {
  at('10T09:00')
  const [moved, cancelled] = [find('^n')[0]!, find('^s')[0]!]
  // The id still holds the old date and time, which is how seedPresent recognises the lesson after
  // the move.
  store.update('appointmentLesson', moved.objectId, { lessonDate: '2027-03-20' })
  store.update('appointmentLesson', cancelled.objectId, { status: 'delete' })
  const before = find('^[nbds]')
  at('10T09:20')
  expect(find('^[nbds]')).toEqual(before)
  // By noon the moved lesson no longer counts as under way, so a new one joins it; having been
  // changed, it is not cleared away.
  at('10T12:00')
  expect(find('^n')).toHaveLength(2)
})

it.each(['10T00:03', '10T11:30', '14T23:59'])('always offers lessons to come, and slots to book: %s', (time) => {
  at(time)
  const now = new Date(`2027-03-${time}`).getTime()
  const hours = find('^b').map((lesson) => (lessonStart(lesson).getTime() - now) / 3_600_000)
  // The lesson is set five hours ahead and cut to the full hour: 11:30 gives 16:00, which is 4.5
  // hours away.
  expect(hours.some((ahead) => ahead > 0 && ahead < 6)).toBe(true)
  expect(hours.some((ahead) => ahead > 6 && ahead < 72)).toBe(true)
  expect(find('^s').filter((slot) => !slot.course && lessonEnd(slot).getTime() > now).length).toBeGreaterThan(9)
  // Twelve lessons of the camp and one of another camp.
  expect(find('^d')).toHaveLength(13)
})
