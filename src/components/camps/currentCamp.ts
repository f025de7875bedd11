import { getCampRelationByUserIdAndCampId, getUserCampRole } from '@/services/camps'
import { me } from '@/services/currentUser'
import { useTaskStore } from '@/store'

/** Id of the camp that the camp tab shows. A page opened by its address comes before the tab: it finds the user's own. */
export async function currentCamp(): Promise<string> {
  const tasks = useTaskStore()
  const shown = tasks.campRelation.campInfo?.objectId
  if (shown) return shown
  const found = await getUserCampRole(me().objectId)
  if (found.code !== '0000' || found.role === 'none') return ''
  if (found.role !== 'leader') {
    tasks.setCampRelation(found.data)
    return found.data.campInfo.objectId
  }
  const { data } = await getCampRelationByUserIdAndCampId(me().objectId, found.data.objectId)
  if (data) tasks.setCampRelation(data)
  return found.data.objectId
}
