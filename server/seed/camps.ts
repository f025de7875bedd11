import { pointer, type Camp, type CampProfile, type Course, type Selection } from '../../src/data/backend'
import { ACTIVITY_REVIEW_CAMP, OFFICIAL_CAMP } from '../../src/data/camps'
import { formatDate } from '../../src/data/dates'
import { HOUR } from '../../src/data/durations'
import { weekOf } from '../../src/data/lessons'
import type { Store } from '../backend/store'
import { dayAt } from './days'
import { rowId } from './ids'
import { openHours } from './lessons'
import type { Media } from './media'
import { MEMBERS, memberId, personIn } from './members'

const OFFICIAL = OFFICIAL_CAMP.objectId

/** Camps with their members, the teachers' résumés, the courses and who has chosen them. */
export function seedCamps(store: Store, media: Media) {
  seedMembers(store, media)
  seedResumes(store)
  seedCourses(store)
  seedSelections(store)
}

const BRIEF = `这里是${OFFICIAL_CAMP.name}：每周和老师一对一视频陪练，平时交作业、听点评。

管乐、弦乐都欢迎。上课前请准备好谱架、校音器，把手机放在老师能看到手型的地方。`

const camps: Record<string, Omit<Camp, 'code' | 'status' | 'creater' | 'campNo'>> = {
  [OFFICIAL]: {
    name: OFFICIAL_CAMP.name,
    type: 'multi-instrument',
    musicianTag: ['小提琴', '长笛', '单簧管', '小号'],
    campPhone: '13800000003',
    campBrief: BRIEF,
  },
  camp000002: { name: '小号工作室', type: 'single-instrument', musicianTag: ['小号'] },
  [ACTIVITY_REVIEW_CAMP.objectId]: { name: '打卡评审组', type: 'multi-instrument' },
  camp000004: { name: '王老师的课堂助手', type: 'multi-instrument', appType: 'music-assistant' },
}
/** What the camp's people call each other. */
const NAMES: Record<string, string> = { student001: '许小雨', teacher001: '林若溪' }
const AUTHORITY = { manager001: 'admin', service001: 'kf' } as Record<string, 'admin' | 'kf' | undefined>

function seedMembers(store: Store, media: Media) {
  Object.entries(MEMBERS).forEach(([objectId, people], i) => {
    const campNo = Number(OFFICIAL_CAMP.campNo) + i
    // the team that reviews activities has no teacher of its own at its head
    const creater = pointer('appUserInfo', objectId === ACTIVITY_REVIEW_CAMP.objectId ? 'teacher002' : people[0]!)
    const created = dayAt(-120 + 10 * i)
    store.create(
      'musicCamp',
      { ...camps[objectId]!, code: '', status: 'valid', creater, campNo },
      { objectId, created },
    )

    people.forEach((person, place) => {
      const member = memberId(person, objectId)
      const boardRoomUUID = member.replace('member', 'board-')
      const authority = objectId === OFFICIAL ? AUTHORITY[person] : undefined
      store.create('_Board', { pages: [] }, { objectId: boardRoomUUID })
      store.create(
        'campMember',
        {
          userInfo: pointer('appUserInfo', person),
          campInfo: pointer('musicCamp', objectId),
          status: 'valid',
          boardRoomUUID,
          code: `${campNo}${`${place + 1}`.padStart(3, '0')}`,
          name: '',
          remarkName: NAMES[person] ?? '',
          ...(authority && { authority }),
          ...(person === 'student001' && { musicianTag: '长笛', scoreList: media.sheets }),
        },
        { objectId: member, created: new Date(created.getTime() + place * HOUR) },
      )
    })
  })
}

function seedResumes(store: Store) {
  const nextSunday = weekOf(formatDate(new Date()), 'next')[6]!
  const profiles: Record<string, Omit<CampProfile, 'appUserInfo'>> = {
    teacher001: {
      headImg: '/static/svg/people/lin.svg',
      remarkName: '林若溪',
      musicianTag: '长笛',
      teachAge: '12',
      educationVitae: '2009 年毕业于音乐学院管弦系，长笛专业，后取得教育硕士学位。',
      careerLight: '乐团长笛首席八年。\n学生多次在市级比赛中获奖。\n相信每天二十分钟比周末两小时更有用。',
      lastOpenDate: nextSunday,
      lastWeekSchedule: openHours(),
    },
    teacher002: {
      headImg: '/static/svg/people/zhou.svg',
      remarkName: '周思远',
      musicianTag: '长号',
      teachAge: '20',
      educationVitae: '音乐学院指挥系毕业。',
      careerLight: '晨曦管乐团创办人。',
    },
    student001: { lastOpenDate: '', userConfig: { age: '5-16岁', musicAge: '3个月以上' } },
  }
  Object.entries(profiles).forEach(([id, profile], i) => {
    const objectId = rowId('resume', i + 1)
    store.create('musicCampUserInfo', { ...profile, appUserInfo: pointer('appUserInfo', id) }, { objectId })
    store.update('appUserInfo', id, { musicCampUserInfo: pointer('musicCampUserInfo', objectId) })
  })
}

type Given = Partial<Omit<Course, 'camp' | 'courseName' | 'musicianTag'>> & { camp?: string }
const ALL_TEACHERS = ['teacher001', 'teacher002', 'teacher003', 'service001']
const ENSEMBLE = ['student001', 'student005', 'student006']
const validTo = (days: number) => ({ settleType: 'valid-date', endDate: formatDate(dayAt(days)) })

/** The newest first, as the lists show them. */
const courses = (): [name: string, musicianTag: string, teachers: string[], given?: Given][] => [
  ['长笛一对一陪练', '长笛', ['teacher001'], { teacher: pointer('campMember', memberId('teacher001')) }],
  [
    '长笛考级冲刺',
    '长笛',
    ['teacher001', 'teacher002'],
    // prettier-ignore
    { customPrice: [{ price: 1000, count: 3 }, { price: 3000, count: 10 }] },
  ],
  ['乐理与视唱', '小提琴', ALL_TEACHERS.slice(0, 3), { payMode: 'offline-register', courseWay: 'offline' }],
  ['单簧管兴趣课', '单簧管', ['teacher001'], { payMode: 'pay-after-lesson' }],
  ['木管重奏', '长笛', ['teacher001', 'teacher002'], { type: 'multi', courseBoard: 'board', courseDuration: 60 }],
  ['暑期集训', '小号', ALL_TEACHERS, { ...validTo(60), payMode: 'offline-register', courseWay: 'offline' }],
  ['每周跟练', '长笛', ['teacher001'], { ...validTo(30), arrangeType: 'teacher-arrange' }],
  ['小号入门', '小号', ['teacher003'], { coursePrice: '115' }],
  ['小号一对一', '小号', ['teacher003'], { camp: 'camp000002' }],
  ['小号合奏准备', '小号', ['teacher003'], { camp: 'camp000002' }],
  ['课堂助手试讲', '小号', ['teacher003'], { camp: 'camp000004' }],
  // the names of two activities
  ['二十一天唱谱训练营', '长笛', ['teacher001'], { camp: ACTIVITY_REVIEW_CAMP.objectId }],
  ['唱谱排行榜', '长笛', ['teacher001'], { camp: ACTIVITY_REVIEW_CAMP.objectId }],
]

function seedCourses(store: Store) {
  courses().forEach(([courseName, musicianTag, teacherIdList, { camp = OFFICIAL, ...given } = {}], i) => {
    const students = given.type === 'multi' ? ENSEMBLE : []
    store.create(
      'course',
      {
        camp: pointer('musicCamp', camp),
        courseName,
        coursePrice: '95',
        musicianTag,
        courseWay: 'online',
        courseDuration: 30,
        teacherIdList,
        teacherInfoList: teacherIdList.map((id) => personIn(store, id, camp)),
        lastOpenDate: '',
        courseDetail: [],
        ...(students.length && {
          studentIdList: students,
          studentInfoList: students.map((id) => personIn(store, id, camp)),
        }),
        ...given,
      },
      { objectId: rowId('course', i + 1), created: dayAt(-70 - i) },
    )
  })
}

type Choice = [student: string, course: number, lessons: number, given?: Partial<Selection>]

const choices = (): Choice[] => [
  ['student001', 1, 5, { lastAddTimesDate: formatDate(dayAt(-20)) }],
  ['student001', 2, 0],
  ['student001', 3, 2],
  ['student001', 4, 10, { requirePayTimes: 2, lastAddTimesDate: formatDate(dayAt(-31)) }],
  ['student001', 5, 3],
  ['student001', 6, 8],
  ['student001', 7, 4],
  ['student005', 1, 3],
  ['student005', 5, 4],
  ['student005', 9, 6],
  ['student006', 5, -1],
  ['student006', 1, 9],
  ...MEMBERS[OFFICIAL]!.filter((id) => id.startsWith('pupil')).map((id, i): Choice => [id, i % 2 ? 8 : 2, 3 + i]),
  ['student001', 1, 0, { status: 'delete' }],
]

export const selectionId = (student: string, course: number, status?: 'delete') =>
  rowId(
    'select',
    choices().findIndex(([who, what, , given]) => who === student && what === course && given?.status === status) + 1,
  )

function seedSelections(store: Store) {
  choices().forEach(([student, number, lessonBalanceTime, given], i) => {
    const course = rowId('course', number)
    store.create(
      'selectedCourse',
      {
        student: pointer('appUserInfo', student),
        course: pointer('course', course),
        studentMember: pointer('campMember', memberId(student, store.get('course', course)!.camp.objectId)),
        lessonBalanceTime,
        ...given,
      },
      { objectId: rowId('select', i + 1), created: dayAt(-60 - i) },
    )
  })
}
