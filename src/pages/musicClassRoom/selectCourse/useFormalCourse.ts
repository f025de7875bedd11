import { computed, reactive, ref, shallowRef } from 'vue'
import type { Row } from '@/data/rows'
import { dialogs } from '@/phone'
import {
  getAllCourseWithSelected,
  getCampDetailByCampId,
  initMusicCampUserInfo,
  joinCampByCampNo,
  OFFICIAL_CAMP,
  selectedCourseByCourseId,
  updateCampUserInfo,
} from '@/services/camps'
import { me } from '@/services/currentUser'
import { registeRefresh } from '@/store'
import { allHold, covered, dataOrSay, succeeded, useLoaded, useOnce } from '@/ui'

type Tile = Row<'course'> & { _alreadySelected: boolean }

/** A course of the official camp, chosen by somebody who may belong to no camp yet. */
export function useFormalCourse() {
  const config = reactive({ age: '', musicAge: '' })
  const musicianList = shallowRef<string[]>([])
  const activeTag = ref('')
  const { content, busy, failed, load } = useLoaded(async (memberId?: string) => {
    const camp = await getCampDetailByCampId(OFFICIAL_CAMP.objectId)
    musicianList.value = [...new Set(camp.data?.musicianTag)]
    switchTag(musicianList.value[0])
    return dataOrSay(await getAllCourseWithSelected(OFFICIAL_CAMP.objectId, memberId), '查询课程失败')
  })
  const courses = computed<Tile[]>(() => content.value ?? [])
  const selected = shallowRef<Tile>()
  /** The teachers of the course that was tapped last show also when that tap has taken it back. */
  const tapped = shallowRef<Tile>()

  function switchTag(tag = '') {
    activeTag.value = tag
    selected.value = tapped.value = undefined
  }

  function toggleSelected(courseId: string) {
    const course = courses.value.find(({ objectId }) => objectId === courseId)
    if (course?._alreadySelected) return dialogs.toast('该课程已添加', { ms: 1000 })
    tapped.value = course
    selected.value = selected.value === course ? undefined : course
  }

  /** Joins the camp if need be and selects the course. Answers the selection, or nothing after saying why. */
  const confirmSelectCourse = useOnce(async () => {
    const course = selected.value
    const complete = allHold(
      [!!config.age, '请选择孩子年龄'],
      [!!config.musicAge, '请选择孩子的学器乐时间'],
      [!!course, '请选择一个课程'],
    )
    if (!complete || !course) return
    const made = await covered(() => select(course), '选择课程中')
    if (!made) return
    dialogs.toast('选择课程成功', { ms: 2000 })
    return { course, selectionId: made.objectId }
  })

  async function select({ objectId }: Tile) {
    const joined = await joinCampByCampNo(OFFICIAL_CAMP.campNo, me().nickName)
    if (!succeeded(joined, '加入训练营失败')) return
    registeRefresh('music-camp', true, ['course'])
    await saveUserCampConfig()
    const made = await selectedCourseByCourseId(objectId, joined.data.objectId)
    return succeeded(made, '选择课程失败') ? made.data : undefined
  }
  async function saveUserCampConfig() {
    const profile = await initMusicCampUserInfo()
    if (profile.code === '0000') await updateCampUserInfo(profile.data.objectId, { userConfig: { ...config } })
  }

  return {
    config,
    musicianList,
    activeTag,
    courses,
    busy,
    failed,
    selected,
    shownCourses: computed(() =>
      courses.value.filter(({ musicianTag }) => !activeTag.value || musicianTag === activeTag.value),
    ),
    teachers: computed(() => tapped.value?.teacherInfoList ?? []),
    load,
    switchTag,
    toggleSelected,
    confirmSelectCourse,
  }
}
