import { afterEach, expect, it, vi } from 'vitest'
import type { Lesson } from '@/data/backend'
import { setAhead } from '@/data/clock'
import { lessonStart, weekOf } from '@/data/lessons'
import { formatDate } from '@/data/dates'
import { HOUR } from '@/data/durations'
import {
  createLesson,
  getApponitmentLessonToLeaderView,
  getApponitmentLessonToStudentView,
  getApponitmentLessonToTeacherView,
} from '@/services/camps'
import { get, update } from '@/services/request'
import { arranged, type CampWorld, join, person, testCamps } from '@/services/testing/testCamps'
import { useTimetable } from './useTimetable'

const { camp, newPerson } = testCamps()
const DAY = weekOf(formatDate(new Date()), 'next')[1]!
const [BEFORE, NEXT] = ['16:00', '17:00']

const modal = vi.fn(async (_question: { content: string }): Promise<'confirm' | 'cancel'> => 'confirm')
const actionSheet = vi.fn(async (_rows: string[]) => 0)
const toast = vi.fn()
const dialogs = { modal, actionSheet, toast }
const said = () => modal.mock.calls.map(([{ content }]) => content)
afterEach(() => {
  setAhead(0)
  vi.unstubAllEnvs()
  for (const mock of [modal, actionSheet, toast]) mock.mockReset()
})

/** As pupils book an hour; managers put a lesson into the timetable with a `lessonType`. */
const BOOKED = { lessonDate: DAY, lessonType: undefined }
const ARRANGED = { lessonDate: DAY, lessonType: 'single' } as const

/** Somebody at a timetable that has been open for a while, by the rules that hold for them. */
async function opened(at: 'pupil' | 'teacher', how: Partial<Lesson>, manages = true) {
  const { phone, world, token } = await camp(at, { dialogs })
  const booker = { studentInfoList: [{ ...person(world.pupil), authority: '' }] }
  const lesson = arranged(world, { ...(!how.lessonType && booker), ...how })
  const lessonId = (await createLesson(world.name, lesson)).data!.objectId
  const ask = {
    pupil: () => getApponitmentLessonToStudentView(world.camp, world.pupil),
    leader: () => getApponitmentLessonToLeaderView(world.camp),
    teacher: () => getApponitmentLessonToTeacherView(world.camp, world.teacher),
  }[at === 'pupil' ? 'pupil' : manages ? 'leader' : 'teacher']
  phone.token = token
  const page = useTimetable(ask, () => manages)
  await page.lessons.load()
  const asStaff = async <T>(run: () => Promise<T>) => {
    phone.token = ''
    const done = await run()
    phone.token = token
    return done
  }
  return {
    page,
    phone,
    shown: page.lessons.rows.value![0]!,
    world: world as CampWorld,
    asStaff,
    move: (changes: object) => asStaff(() => update('appointmentLesson', lessonId, changes)),
    stored: (id = lessonId) => asStaff(() => get('appointmentLesson', id)),
  }
}

it.each([
  [6 * HOUR + 60_000, true],
  [6 * HOUR - 1000, false],
  [-HOUR, false],
])('a pupil gives a place back %i ms ahead, by the server’s clock: %s', async (ahead, isAsked) => {
  const { page, shown } = await opened('pupil', { ...BOOKED, lessonDate: '2099-01-06' })
  modal.mockResolvedValueOnce('cancel')
  setAhead(lessonStart(shown).getTime() - ahead - Date.now())
  expect(await page.cancelForMe(shown)).toBe(false)
  expect([modal, toast].map(({ mock }) => mock.calls.length)).toEqual(isAsked ? [1, 0] : [0, 1])
  if (isAsked) expect(modal).toHaveBeenCalledWith({ title: '取消约课', content: '您确认取消01-06 周二 16:00的长笛?' })
})

it('abroad, the question and the refusal say whose time the lesson goes by', async () => {
  const { page, shown } = await opened('pupil', { ...BOOKED, lessonDate: '2099-01-06' })
  vi.stubEnv('TZ', 'Asia/Bangkok')
  modal.mockResolvedValueOnce('cancel')
  for (const ahead of [7 * HOUR, 5 * HOUR]) {
    setAhead(lessonStart(shown).getTime() - ahead - Date.now())
    await page.cancelForMe(shown)
  }
  expect([...said(), ...toast.mock.calls.map(([text]) => text)]).toEqual([
    '您确认取消01-06 周二 16:00（北京时间）的长笛?',
    '距当前时间6小时以内的课程不能取消预约（北京时间）',
  ])
})

it.each(['pupil', 'teacher'] as const)(
  'a lesson that was moved since the %s’s timetable was opened stays, and its new time is said',
  async (at) => {
    const { page, shown, move, stored } = await opened(at, ARRANGED)
    await move({ lessonStartTime: NEXT })
    const cancel = at === 'pupil' ? page.cancelForMe : page.cancelForAll
    expect(await cancel(shown)).toBe(false)
    expect(said()).toEqual([expect.stringMatching(`^这节课已改到.*${NEXT}，没有取消。$`)])

    // and once more while they read the question
    await page.lessons.load()
    modal.mockImplementationOnce(async () => {
      await move({ lessonStartTime: BEFORE })
      return 'confirm'
    })
    expect(await cancel(page.lessons.rows.value![0]!)).toBe(false)
    expect(said().at(-1)).toBe('刚刚有变动的课没有取消，请再看一下课表。')
    expect(await stored()).toMatchObject({ studentIdList: [shown.studentIdList[0]] })
    expect((await stored()).status).toBeUndefined()
  },
)

it('a place in an hour that was moved is given back, also if only the answer is lost', async () => {
  const { page, phone, move, stored } = await opened('pupil', BOOKED)
  await move({ lessonStartTime: NEXT, opened: { lessonStartTime: BEFORE } })
  await page.lessons.load()
  let isLost = false
  phone.between = async ({ method }, pass) => {
    const answer = await pass()
    if (method === 'GET' || isLost) return answer
    throw new Error((isLost = true) && 'the connection broke')
  }
  expect(await page.cancelForMe(page.lessons.rows.value![0]!)).toBe(true)
  expect(await stored()).toMatchObject({ lessonStartTime: BEFORE, studentIdList: [] })
})

it('a manager calls off an arranged lesson until it begins, and is told who is in it', async () => {
  const { page, shown, world, stored } = await opened('teacher', ARRANGED)
  setAhead(lessonStart(shown).getTime() - Date.now() + 1000)
  expect(await page.cancelForAll(shown)).toBe(false)
  expect(said()).toEqual(['这节课已经开始，不能取消。'])
  setAhead(lessonStart(shown).getTime() - Date.now() - 60_000)
  expect(await page.cancelForAll(shown)).toBe(true)
  expect(said()[1]!.split('的长笛?')[1]).toBe(`\n老师：${world.teacher}\n学生：pupil`)
  expect((await stored()).status).toBe('delete')
  expect(page.lessons.rows.value).toEqual([])
})

it('of two pupils of one name the timetable and the question say which one it is', async () => {
  const { page, world, asStaff } = await opened('teacher', ARRANGED)
  await asStaff(async () => join(world.camp, (await newPerson('pupil', '2')).objectId))
  await page.lessons.load()
  const [shown] = page.lessons.rows.value!
  modal.mockResolvedValueOnce('cancel')
  await page.cancelForAll(shown!)
  expect(shown!.studentInfoList[0]!.nickName).toMatch(/^pupil（营员号：\d+）$/)
  expect(said()[0]).toContain(`\n学生：${shown!.studentInfoList[0]!.nickName}`)
})

it('a lesson that another child has come into isn’t called off by whoever was told of the first one', async () => {
  const { page, shown, move, stored } = await opened('teacher', ARRANGED)
  modal.mockImplementationOnce(async () => {
    await move({ studentIdList: ['other'], studentInfoList: [person('other')] })
    return 'confirm'
  })
  expect(await page.cancelForAll(shown)).toBe(false)
  expect((await stored()).status).toBeUndefined()
})

it.each([
  ['what a pupil has booked', BOOKED, true, /^pupil预约了这节课。要换时间或老师，请点“修改”/],
  ['what a pupil has booked with them', BOOKED, false, /^pupil预约了这节课。不上了，请学生在自己的课表里取消/],
  ['what the leader has arranged for them', ARRANGED, false, /^这节课是营主或管理员安排的/],
] as const)('of %s a colleague hears who can help: %o, manages: %s', async (_what, how, manages, text) => {
  const { page, shown, stored } = await opened('teacher', how, manages)
  expect(await page.cancelForAll(shown)).toBe(false)
  expect(said()).toEqual([expect.stringMatching(text)])
  expect((await stored()).status).toBeUndefined()
})

it('who has put a child into an hour that a teacher had opened takes it out again, and the hour is open', async () => {
  const { page, phone, move, stored } = await opened('teacher', BOOKED)
  await move({ studentIdList: ['other'], studentInfoList: [person('other')] })
  await page.lessons.load()
  let isLost = false
  phone.between = async ({ method = 'GET' }, pass) => {
    const answer = await pass()
    if (method === 'GET' || isLost) return answer
    throw new Error((isLost = true) && 'the connection broke')
  }
  expect(await page.cancelForAll(page.lessons.rows.value![0]!)).toBe(true)
  expect(said()).toEqual([expect.stringContaining('学生：other')])
  const { status, course, studentIdList } = await stored()
  expect([status, course, studentIdList]).toEqual([undefined, undefined, []])
})

it('a series for the wrong child ends with one tap, but for what is somebody else’s by now', async () => {
  const { phone, world, token } = await camp('teacher', { dialogs })
  const days = ['2099-01-05', '2099-01-06', '2099-01-07', '2099-01-08']
  const plan = (lessonDate: string) => arranged(world, { lessonDate, lessonType: 'many' })
  await createLesson(world.name, ...days.map(plan))
  const page = useTimetable(
    () => getApponitmentLessonToLeaderView(world.camp),
    () => true,
  )
  await page.lessons.load()
  const [, second, third] = page.lessons.rows.value!
  const other = { studentIdList: ['other'], studentInfoList: [person('other')] }
  await update('appointmentLesson', third!.objectId, other)
  phone.token = token
  actionSheet.mockResolvedValueOnce(1)
  let writes = 0
  phone.between = ({ method = 'GET' }, pass) => {
    if (method !== 'GET') writes++
    return pass()
  }
  expect(await page.cancelForAll(second!)).toBe(true)
  expect(actionSheet).toHaveBeenCalledWith(['只取消这一节', '取消这一节和之后的，共2节'])
  expect(said()[0]).toMatch(/^您确认取消这2节长笛\?\n01-06 周二 16:00 至 01-08 周四 16:00\n/)
  expect(writes).toBe(1)
  await page.lessons.load()
  expect(page.lessons.rows.value!.map(({ lessonDate }) => lessonDate)).toEqual([days[0], days[2]])
})
