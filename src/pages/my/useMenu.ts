import { computed, ref } from 'vue'
import IconTheory from '~icons/ph/book-open-text-duotone'
import IconOverview from '~icons/ph/calendar-check-duotone'
import IconTeacher from '~icons/ph/chalkboard-teacher-duotone'
import IconSettings from '~icons/ph/gear-six-duotone'
import IconService from '~icons/ph/headset-duotone'
import IconResume from '~icons/ph/identification-card-duotone'
import IconBand from '~icons/ph/music-notes-duotone'
import IconShare from '~icons/ph/share-network-duotone'
import IconStudents from '~icons/ph/student-duotone'
import IconSwitch from '~icons/ph/swap-duotone'
import IconCamp from '~icons/ph/users-three-duotone'
import { APP_NAME } from '@/data/config'
import { pages, type Query } from '@/phone'
import { isServiceStaff } from '@/services/camps'
import { me } from '@/services/currentUser'
import { searchStudentListByTeacherId, searchTeacherListByStudentId } from '@/services/relations'
import { useCampState } from './useCampState'

const openPeople = (query: Query) => pages.open('/pages/myStudent/myStudent', query)

/** The rows of the me tab, as far as they are for this user. Those that lead to no page are the caller's. */
export function useMenu({ join, switchCamp, share }: Record<'join' | 'switchCamp' | 'share', () => unknown>) {
  const { hasCamp, campInfo, load: loadCamp } = useCampState()
  const isStaff = ref(false)
  /** Teachers have teachers, too, and who teaches may be known as a student. */
  const isBoth = ref(false)

  function load() {
    const { isTeacher, objectId } = me()
    void loadCamp()
    isServiceStaff().then(
      (is) => (isStaff.value = is),
      () => {},
    )
    void (isTeacher ? searchTeacherListByStudentId : searchStudentListByTeacherId)(objectId).then(
      ({ results }) => (isBoth.value = results.length > 0),
    )
  }

  const menu = computed(() => {
    const { isTeacher, objectId } = me()
    return [
      { text: 'RAdu 乐理', icon: IconTheory, open: () => pages.open('/pages/musicTrain/musicTrain') },
      (isTeacher || isBoth.value) && {
        text: '我的学生',
        icon: IconStudents,
        open: () => openPeople({ sceneType: '1', teacherId: objectId }),
      },
      isTeacher && {
        text: '我的简历',
        icon: IconResume,
        open: () => pages.open('/pages/musicClassRoom/teacherBrief/teacherBrief', { userId: objectId }),
      },
      (!isTeacher || isBoth.value) && {
        text: '我的老师',
        icon: IconTeacher,
        open: () => openPeople({ sceneType: '2', studentId: objectId }),
      },
      { text: '我的乐团', icon: IconBand, open: () => pages.open('/pages/band/myBand/myBand') },
      isStaff.value && {
        text: '教务总览',
        icon: IconOverview,
        open: () => pages.open('/pages/musicClassRoom/recordSchedule/recordSchedule'),
      },
      { text: '联系我们', icon: IconService, open: () => pages.open('/pages/my/aboutAs') },
      hasCamp.value === '' || hasCamp.value === 'none'
        ? { text: '加入师生陪练', icon: IconCamp, open: join }
        : { text: '切换师生陪练训练营', icon: IconSwitch, open: switchCamp },
      { text: `推荐 ${APP_NAME} 给朋友`, icon: IconShare, open: share },
      { text: '设置', icon: IconSettings, open: () => pages.open('/pages/setting/setting/setting') },
    ].filter((row) => !!row)
  })
  return { menu, campInfo, load, loadCamp }
}
