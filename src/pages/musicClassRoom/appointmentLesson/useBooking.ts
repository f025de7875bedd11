import { computed, ref, shallowRef } from 'vue'
import type { Person } from '@/data/backend'
import { nameOf } from '@/data/camps'
import { formatDate } from '@/data/dates'
import { BOOKING_LEAD_TIME, isFull, lessonStart, weekOf } from '@/data/lessons'
import type { Row } from '@/data/rows'
import { groupBy } from '@/data/values'
import { dialogs } from '@/phone'
import {
  appointLessonByLessonData,
  getCourseByCourseId,
  getLessonByLessonId,
  getLessonByTeacherUserIdByDate,
} from '@/services/camps'
import { me } from '@/services/currentUser'
import { registeRefresh, useTaskStore } from '@/store'
import { covered, useOnce } from '@/ui'

type Slot = Row<'appointmentLesson'>

const FULL = '该节课程已约满,请选择其他时段的课程'
const byStart = (a: Slot, b: Slot) => (a.lessonStartTime < b.lessonStartTime ? -1 : 1)

/** The slots of a course's teachers, week by week, and a place in one of them. */
export function useBooking() {
  const course = shallowRef<Row<'course'>>()
  const teacher = shallowRef<Person>()
  const week = ref<string[]>(weekOf(formatDate(new Date())))
  const slots = shallowRef<Slot[]>([])
  const state = ref<'' | 'load-success' | 'no-data' | 'load-error'>('')
  const day = ref('')
  const chosen = shallowRef<Slot>()

  const byDay = computed(() => groupBy(slots.value, ({ lessonDate }) => lessonDate))
  const days = computed(() => [...byDay.value.keys()])
  const ofDay = computed(() => [...(byDay.value.get(day.value) ?? [])].sort(byStart))

  async function begin(courseId: string) {
    const found = await getCourseByCourseId(courseId)
    if (found.code !== '0000') return false
    course.value = found.data as unknown as Row<'course'>
    teacher.value = course.value.teacherInfoList?.[0]
    await load()
    return true
  }

  async function load() {
    chosen.value = undefined
    const today = formatDate(new Date())
    const [monday, sunday] = [week.value[0]!, week.value[6]!]
    const teacherId = teacher.value?.objectId
    const days = { start: today >= monday ? today : monday, end: sunday }
    const found = teacherId
      ? await covered(() => getLessonByTeacherUserIdByDate(teacherId, days), '查询可预约时段')
      : undefined
    if (found?.code !== '0000') {
      state.value = 'load-error'
      return dialogs.toast('预约课程加载失败')
    }
    state.value = found.data.length ? 'load-success' : 'no-data'
    if (!found.data.length) return
    slots.value = found.data as unknown as Slot[]
    day.value = slots.value[0]!.lessonDate
  }
  function turn(to: 'prev' | 'next') {
    week.value = weekOf(week.value[6]!, to)
    return load()
  }
  function selectTeacher(person: Person) {
    teacher.value = person
    return load()
  }
  function selectDate(date: string) {
    day.value = date
    chosen.value = undefined
  }

  function selectLessen(slot: Slot) {
    if (lessonStart(slot).getTime() - Date.now() < BOOKING_LEAD_TIME) return dialogs.toast('请选择12个小时以后的课程')
    if (isFull(slot)) return dialogs.toast(FULL)
    chosen.value = slot
  }

  /** Answers whether the place is taken now. */
  const save = useOnce(async () => {
    const slot = chosen.value
    if (!slot || !course.value) return void dialogs.toast('请选择一个有效的上课时间')
    const { objectId: courseId, courseDuration, camp } = course.value
    const { objectId, avatarUrl } = me()
    const { campRelation } = useTaskStore()
    const student = {
      ...{ avatarUrl, objectId, nickName: nameOf({ ...campRelation, userInfo: me() }) },
      authority: campRelation.authority ?? '',
    }

    const { data: now } = await getLessonByLessonId(slot.objectId)
    if (!now) return void dialogs.toast('网络请求失败请重试..')
    const isMine = now.studentIdList.includes(objectId)
    const isOthers = !!now.studentIdList.length && !!now.course && now.course.objectId !== courseId
    // a booking of one's own that broke off: the slot has no course yet, or still the one of who had it before
    const isUnfinished = isMine && (!now.course || (isOthers && now.volume === 1))
    if (isMine && !isUnfinished) return void dialogs.toast('你已经预约了该节课程')
    if (!isMine && (isFull(now) || isOthers)) return void refuse(now)

    const keys = { lessonId: slot.objectId, courseId, campId: camp.objectId }
    const { code } = await covered(() => appointLessonByLessonData({ length: Number(courseDuration), student }, keys))
    registeRefresh('music-camp', true, ['schedule'])
    if (code === '0000') return true
    if (code === '0004') refuse((await getLessonByLessonId(slot.objectId)).data)
    else dialogs.toast('预约课程失败，请重试或联系客服。')
  })

  /** Somebody was quicker, and the list shows it. */
  function refuse(now?: object) {
    dialogs.toast(FULL)
    const slot = chosen.value
    if (!slot || !now) return
    chosen.value = { ...slot, ...now }
    slots.value = slots.value.map((one) => (one.objectId === slot.objectId ? chosen.value! : one))
  }
  return {
    ...{ course, teacher, week, state, days, day, ofDay, chosen },
    ...{ begin, turn, selectTeacher, selectDate, selectLessen, save },
  }
}
