/*
 * Writes what remains of past lessons: a record with reviews, videos and attendance, and the log
 * of people entering and leaving. The lesson's number ties everything together: it builds the ids
 * and is the key into HELD and SIGNED. Times are counted from the start of the stored lesson, so
 * lessons and their courses have to be in the store first. A separate note, tied to a course but
 * to no lesson, is added at the end.
 */
import { pointer, type LessonComment, type LessonRecord } from '../../src/data/backend'
import { MINUTE } from '../../src/data/durations'
import { isMany, lessonStart } from '../../src/data/lessons'
import type { Store } from '../backend/store'
import { dateValue } from '../backend/time'
import { dayAt } from './days'
import { rowId } from './ids'
import { PAST } from './lessons'
import type { Media } from './media'
import { memberId, personIn } from './members'

/**
 * Covers the fields that teacher's and student's comments share; called without tags it gives an
 * empty list.
 */
const judgement = (comment: string, ...tagList: string[]): LessonComment => ({ comment, message: '', tagList })
const report = {
  commentByTeacher: judgement(
    '今天的长音比上周稳多了！第二行的换气再早一点，回家先用慢速练三遍。',
    ...['全部完成', '有不到位的情况', '有个别错音', '节奏正确'],
  ),
  scoreByTeacher: 4,
}
const rating = {
  commentByStudent: {
    ...judgement('讲得很清楚，示范很多。', '有亲和力', '很有耐心'),
    message: '谢谢老师，下次还想上！',
  },
  scoreByStudent: 5,
}
/**
 * Here tags are objects that list the whole choice, with the first and fourth ticked, unlike the
 * plain strings of the other two reviews.
 */
const serviceReview = {
  commentByKF: {
    comment: '示范充分，互动及时。建议课前五分钟检查光线。',
    message: '',
    tagList: ['很有耐心', '有亲和力', '富有热情', '互动性强', '教学严格', '态度敷衍'].map((name, i) => ({
      name,
      value: `${i}`,
      checked: i === 0 || i === 3,
      show: true,
    })),
  },
  scoreByKF: 5,
}

/** What was written and filmed, by the lesson's number; `late` is in minutes. */
const HELD: Record<number, Partial<LessonRecord> & { videos?: number; late?: number }> = {
  1: { videos: 3, ...report, ...rating, ...serviceReview },
  2: { videos: 1 },
  3: { videos: 1, ...report },
  4: { videos: 1, ...rating },
  5: { late: 8 },
  6: { videos: 2 },
}
/** Of those who were booked, in their order; the others were present. */
const SIGNED: Record<number, ('present' | 'late' | 'leave' | 'truant')[]> = {
  5: ['late'],
  6: ['present', 'late', 'leave', 'truant'],
}

/** What the live room has left behind of each held lesson, and a note that the teacher wrote. */
export function seedRecords(store: Store, media: Media) {
  // Numbers start at 1, as in the ids of the lessons, while the index starts at 0.
  PAST.forEach((_, i) => seedRecord(store, media, i + 1))

  const student = personIn(store, 'student001')
  store.create(
    'lessonRecord',
    {
      startDate: dateValue(dayAt(-5, '18:00')),
      course: pointer('course', 'course0001'),
      teacher: pointer('appUserInfo', 'teacher001'),
      room: pointer('campMember', memberId('student001')),
      studentIdList: [student.objectId],
      studentInfoList: [student],
      recordContext: '复习 C 大调音阶，学习练习曲第三首的前八小节。',
      questionContext: '高音区气息偏急，十六分音符会抢拍。',
    },
    { objectId: 'classnote1', created: dayAt(-5, '18:40') },
  )
}

function seedRecord(store: Store, media: Media, number: number) {
  const lessonId = rowId('lesson', number)
  const lesson = store.get('appointmentLesson', lessonId)!
  const { studentIdList, teacherIdList } = lesson
  // `videos` and `late` steer the seeding and are no columns, so they are split off from what goes
  // into the record. Lessons missing from HELD get no videos and no reviews.
  const { videos = 0, late = 0, ...written } = HELD[number] ?? {}
  const course = store.get('course', lesson.course!.objectId)!
  const many = isMany({ course, studentIdList })
  const [teacher, student] = [teacherIdList[0]!, studentIdList[0]!]
  // Both must be listed in the official camp: for anybody else memberId finds no entry and yields
  // number 0.
  const [teacherMember, studentMember] = [teacher, student].map((id) => pointer('campMember', memberId(id)))
  const start = lessonStart(lesson).getTime()
  // Statuses go by position among the booked students, so lesson 6 shows all four only if four are
  // booked.
  const signed = studentIdList.map((id, i) => ({ id, status: SIGNED[number]?.[i] ?? ('present' as const) }))

  // A lesson for many takes place in the teacher's room and names no single student; otherwise the
  // room is the student's. With 0 videos the spread adds nothing, so the column is absent rather
  // than empty.
  store.create(
    'lessonRecord',
    {
      startDate: dateValue(new Date(start)),
      type: many ? 'lesson-multi-room' : 'lesson-single-room',
      lesson: pointer('appointmentLesson', lessonId),
      course: lesson.course!,
      teacher: pointer('appUserInfo', teacher),
      teacherMember,
      room: many ? teacherMember : studentMember,
      ...(!many && { student: pointer('appUserInfo', student), studentMember }),
      studentIdList,
      studentInfoList: signed.map(({ id, status }) => ({ ...personIn(store, id), status })),
      ...(videos && { recordVideoList: Array.from({ length: videos }, () => ({ url: media.video })) }),
      ...written,
    },
    { objectId: rowId('record', number), created: new Date(start) },
  )

  let logs = 0
  // Ids are the lesson's number times 100 plus a counter: the third entry of lesson 1 gets 103.
  // More than 99 entries would run into the next lesson's ids. `minutes` may be negative, for
  // before the start.
  const log = (user: string, type: 'app-room-in' | 'room-in' | 'room-out', minutes: number) =>
    store.create(
      'lessonLog',
      { user: pointer('appUserInfo', user), lesson: pointer('appointmentLesson', lessonId), type },
      { objectId: rowId('log', number * 100 + ++logs), created: new Date(start + minutes * MINUTE) },
    )
  const end = lesson.length
  // Those on leave or truant never came in, so they leave no log entries.
  const came = signed.filter(({ status }) => status === 'present' || status === 'late').map(({ id }) => id)
  for (const id of [teacher, ...came]) {
    // The teacher comes four minutes early and students one, unless the lesson sets `late`: in
    // lesson 5 the student opens the room at 7.5 minutes and is in at 8.
    const entered = id === teacher ? -4 : late || -1
    log(id, 'app-room-in', entered - 0.5)
    log(id, 'room-in', entered)
    // the first lesson's line broke for a moment
    if (number === 1 && id !== teacher) {
      // Leaves two stays in the log, from -1 to 12 and from 13 on, so time spent has to be summed
      // over pairs of entries.
      log(id, 'room-out', 12)
      log(id, 'room-in', 13)
    }
    // Each entry into the room is matched by an exit, here a minute before the end, so nobody
    // seems to be still inside.
    log(id, 'room-out', end - 1)
  }
}
