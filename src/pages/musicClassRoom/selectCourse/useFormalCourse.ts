import { computed, reactive, ref, shallowRef } from 'vue'
import { nameAmong } from '@/data/names'
import type { Row } from '@/data/rows'
import { dialogs } from '@/phone'
import {
  createMusicCampUserInfoByUserId,
  getAllCourseWithSelected,
  getCampDetailByCampId,
  GONE,
  joinCampByCampNo,
  NOT_SELECTED,
  OFFICIAL_CAMP,
  selectedCourseByCourseId,
  SELECTION_FAILED,
} from '@/services/camps'
import { me } from '@/services/currentUser'
import { registeRefresh } from '@/store'
import { allHold, dataOrSay, useLoaded, useSaving } from '@/ui'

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
  const selectionId = ref('')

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

  /** Joins the camp if need be and selects the course. */
  const confirmSelectCourse = useSaving({
    ready: () =>
      allHold(
        [!!config.age, '请选择孩子年龄'],
        [!!config.musicAge, '请选择孩子的学器乐时间'],
        [!!selected.value, '请选择一个课程'],
      ),
    async write() {
      registeRefresh('music-camp', true, ['course'])
      // a member no longer finds this page
      await createMusicCampUserInfoByUserId({ userConfig: { ...config } })
      const joined = await joinCampByCampNo(OFFICIAL_CAMP.campNo, nameAmong(me().nickName))
      return joined.code === '0000' ? selectedCourseByCourseId(selected.value!.objectId, joined.data.objectId) : joined
    },
    busy: '选择课程中',
    done({ objectId }) {
      selectionId.value = objectId
      return '选择课程成功'
    },
    failed: {
      [GONE]: '课程已被删除',
      [NOT_SELECTED]: '选择课程失败',
      [SELECTION_FAILED]: '选择课程失败',
      else: '加入训练营失败',
    },
  })

  return {
    config,
    musicianList,
    activeTag,
    courses,
    busy,
    failed,
    selected,
    selectionId,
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
