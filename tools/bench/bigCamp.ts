import type { Browser } from '@playwright/test'
import { creation, pointer } from '../../src/backend/tables.ts'
import type { Person, TableName, Tables } from '../../src/data/backend.ts'
import { dayAfter, formatDate } from '../../src/data/dates.ts'
import { newPhone, say } from './figures.ts'
import { serviceAt, signIn } from './service.ts'

const TEACHERS = 20
const PUPILS = 280
const COURSES = 100
const LESSONS = 5000
/** Of them from today on. */
const TO_COME = 500
const ORDERS = 300
const LEADER = '13700000001'
const TEACHER = '13700000002'
const PUPIL = '13700000021'

/** A camp as large as a music school's, written through the staff's desk. Three of its people can sign in. */
async function bigCamp(desk: string) {
  const { create, batch } = serviceAt(desk)
  async function createAll<T extends TableName>(table: T, rows: Tables[T][]) {
    const ids: string[] = []
    for (let i = 0; i < rows.length; i += 50)
      for (const { success } of await batch(...rows.slice(i, i + 50).map((row) => creation(table, row as never))))
        ids.push(success!.objectId!)
    return ids
  }

  const phones = Array.from({ length: TEACHERS + PUPILS }, (_, i) => String(Number(LEADER) + i))
  const logins = new Map<string, Awaited<ReturnType<typeof signIn>>>()
  for (const phone of [LEADER, TEACHER, PUPIL]) logins.set(phone, await signIn(desk, phone, '123456'))
  const profiles = phones.map((phone, i) => ({
    mobilePhoneNumber: phone,
    bmob_owner_id: logins.get(phone)?.objectId ?? '',
    nickName: i < TEACHERS ? `老师${i + 1}` : `学生${i + 1 - TEACHERS}`,
    role: i < TEACHERS ? ('1' as const) : ('2' as const),
    avatarUrl: '',
  }))
  const userIds = await createAll('appUserInfo', profiles as Tables['appUserInfo'][])
  for (const [phone, { objectId, sessionToken }] of logins)
    await serviceAt(desk, sessionToken).update('_User', objectId, {
      vqUserRelated: [{ objectId: userIds[phones.indexOf(phone)]! }],
    })
  const people: Person[] = userIds.map((objectId, i) => ({ objectId, nickName: profiles[i]!.nickName, avatarUrl: '' }))
  const teachers = people.slice(0, TEACHERS)
  const pupils = people.slice(TEACHERS)

  const about = { name: '大训练营', code: '', type: 'multi-instrument', status: 'valid' } as const
  const creater = pointer('appUserInfo', userIds[0]!)
  const musicianTag = ['长笛', '小号', '单簧管', '打击乐']
  const { objectId: campId } = await create('musicCamp', { ...about, creater, musicianTag })
  const camp = pointer('musicCamp', campId)
  const room = { campInfo: camp, status: 'valid', boardRoomUUID: '', name: '', remarkName: '' } as const
  const memberIds = await createAll(
    'campMember',
    userIds.map((id, i) => ({ ...room, code: `big-${i}`, userInfo: pointer('appUserInfo', id) })),
  )

  const slots = Array.from({ length: 9 }, (_, i) => ({ lessonStartTime: `${12 + i}:00`, volume: 1 }))
  const courseIds = await createAll(
    'course',
    Array.from({ length: COURSES }, (_, i) => ({
      camp,
      courseName: `课程${i + 1}`,
      coursePrice: '95',
      musicianTag: musicianTag[i % musicianTag.length]!,
      courseWay: 'online',
      courseDuration: 30,
      teacherIdList: [teachers[i % TEACHERS]!.objectId],
      teacherInfoList: [teachers[i % TEACHERS]!],
      lastOpenDate: '',
      courseDetail: [1, 2, 3, 4, 5, 6, 7].map((weekDay) => ({ weekDay, list: slots })),
    })),
  )
  const selections = pupils.flatMap(({ objectId }, i) =>
    [0, 7, 31].map((step) => ({
      student: pointer('appUserInfo', objectId),
      studentMember: pointer('campMember', memberIds[TEACHERS + i]!),
      course: pointer('course', courseIds[(i + step) % COURSES]!),
      lessonBalanceTime: 5,
    })),
  )
  const selectionIds = await createAll('selectedCourse', selections)
  await createAll(
    'musicClassOrder',
    Array.from({ length: ORDERS }, (_, i) => ({
      appUserInfo: selections[i]!.student,
      courseRelation: pointer('selectedCourse', selectionIds[i]!),
      payTarget: 'tolv-course' as const,
      mchOrderNo: `big-${i}`,
      status: 'deal-success' as const,
      cash_fee: 827,
      payDetail: { unitCost: 95, value: 10, type: 'add-course-times' as const, discount: 1 },
    })) as Tables['musicClassOrder'][],
  )

  const today = formatDate(new Date())
  await createAll(
    'appointmentLesson',
    Array.from({ length: LESSONS }, (_, i) => {
      const teacher = teachers[i % TEACHERS]!
      const pupil = pupils[i % PUPILS]!
      return {
        lessonDate: dayAfter(today, i < TO_COME ? 1 + (i % 20) : -1 - (i % 90)),
        lessonStartTime: `${9 + (i % 11)}:${i % 2 ? '30' : '00'}`.padStart(5, '0'),
        length: 30,
        volume: 1,
        memberCount: 1,
        teacherIdList: [teacher.objectId],
        teacherInfoList: [teacher],
        studentIdList: [pupil.objectId],
        studentInfoList: [pupil],
        camp,
        course: pointer('course', courseIds[i % COURSES]!),
      }
    }),
  )
  return campId
}

const PAGES = [
  ['camp tab of its leader', LEADER, 'musicCamp'],
  ['camp tab of a teacher', TEACHER, 'musicCamp'],
  ['camp tab of a pupil', PUPIL, 'musicCamp'],
  ['all its students', LEADER, 'campMyStudentList'],
  ['all its courses', LEADER, 'campCourseManager'],
  ['all that was paid', LEADER, 'campPayOrder'],
] as const

/** What the pages of a camp with 300 members, 100 courses and 5,000 lessons ask for and draw. */
export async function benchBigCamp(chrome: Browser, origin: string, desk: string) {
  const campId = await bigCamp(desk)
  for (const [what, user, name] of PAGES) {
    const context = await newPhone(chrome)
    const page = await context.newPage()
    await page.goto(`${origin}/?user=${user}#/pages/my/my`)
    await page.waitForLoadState('networkidle')
    const sizes: Promise<number>[] = []
    page.on('requestfinished', (request) => {
      if (request.url().includes('/classes/')) sizes.push(request.sizes().then((sizes) => sizes.responseBodySize))
    })
    await page.evaluate(([route, query]) => window.phoneHost!.connect(window).phone.pages.open(route, query), [
      `/pages/musicClassRoom/${name}/${name}`,
      { campId, role: 'leader' },
    ] as const)
    const front = page.locator('.phone-page[aria-hidden="false"]')
    await front.locator('.card').nth(1).waitFor()
    // what isn't shown is asked for a little later
    await page.waitForTimeout(2000)
    const bytes = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)
    const elements = await front.locator('*').count()
    say(`a big camp, ${what}`, `${sizes.length} requests, ${Math.round(bytes / 1000)} kB, ${elements} elements`)
    await context.close()
  }
}
