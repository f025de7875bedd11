import { ref, shallowRef } from 'vue'
import type { HandedRow } from '@/data/rows'
import { getUserCampRole } from '@/services/camps'
import { me } from '@/services/currentUser'
import { useAppStore, useTaskStore } from '@/store'

/** Whether the user has a camp, and which one the camp tab shows. */
export function useCampState() {
  const tasks = useTaskStore()
  const hasCamp = ref<'' | 'leader' | 'teacher' | 'student' | 'none'>('')
  const campInfo = shallowRef<HandedRow<'musicCamp'>>({})

  async function load() {
    const known = tasks.campRelation.campInfo
    if (known?.objectId) {
      campInfo.value = known
      hasCamp.value = 'student'
      return
    }
    const found = await getUserCampRole(me().objectId)
    hasCamp.value = found.code === '0000' ? found.role : 'none'
    if (found.code !== '0000' || found.role === 'none') return
    if (found.role === 'leader') return void (campInfo.value = found.data)
    campInfo.value = found.data.campInfo
    tasks.setCampRelation(found.data)
    useAppStore().setCampMember(found.data)
  }
  return { hasCamp, campInfo, load }
}
