import { computed, onMounted } from 'vue'
import { nameOf } from '@/data/camps'
import { nameAmong } from '@/data/names'
import type { HandedRow } from '@/data/rows'
import { pages } from '@/phone'
import { me } from '@/services/currentUser'
import { useTaskStore } from '@/store'
import { useLessonRoom } from '@/components/camps/useLessonRoom'
import { useNoticeDot } from './useNoticeDot'
import { useRename } from '@/components/camps/useRename'

/** What a dashboard tells the camp tab. */
export type CampEvent =
  | { type: 'flash-role'; from?: string }
  | { type: 'enterCloudClass'; value: { appointListID: string; role: 'teacher' | 'student' } }

/** What the dashboards of all roles do alike. `load` runs now, and again when the camp tab asks for it. */
export function useCampView(
  {
    camp,
    role,
    emit,
  }: { camp: () => HandedRow<'musicCamp'>; role: 'teacher' | 'student'; emit: (event: CampEvent) => void },
  load: () => Promise<unknown>,
) {
  const tasks = useTaskStore()
  const campId = () => camp().objectId ?? ''
  const name = computed(() => nameOf({ ...tasks.campRelation, userInfo: me() }))
  const { open: rename, RenameDialog } = useRename()
  const { show: news, check } = useNoticeDot(campId)
  const { enter } = useLessonRoom(
    (appointListID) => emit({ type: 'enterCloudClass', value: { appointListID, role } }),
    load,
  )

  async function pageInit() {
    if (campId()) void check()
    await load()
  }
  onMounted(pageInit)

  const openPage = (page: string, query: Record<string, string | number | undefined> = {}) =>
    pages.open(`/pages/musicClassRoom/${page}/${page}`, { campId: campId(), ...query })
  /** The user's own weekly slots. */
  function openSchedule() {
    tasks.setActiveTeacherMember(tasks.campRelation)
    return pages.open('/pages/musicClassRoom/openAppointment/openAppointment')
  }
  return {
    name,
    news,
    RenameDialog,
    pageInit,
    openPage,
    openSchedule,
    rename() {
      const { campRelation } = tasks
      rename({ ...campRelation, remarkName: nameAmong(campRelation.remarkName, me().nickName) })
    },
    toMusicRoom: (lesson: HandedRow<'appointmentLesson'>) => enter(lesson, campId()),
  }
}
