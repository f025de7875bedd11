import { computed, type ComputedRef } from 'vue'
import type { ServiceResult } from '@/data/result'
import { onLoad } from '@/phone'
import { useTaskStore } from '@/store'
import { useWayOut } from '@/ui'

type Tasks = ReturnType<typeof useTaskStore>
/** The records that one page hands to the next. */
export type Handed = 'taskDetail' | 'srcAnswer' | 'auditionClassInfo' | 'activeTeacherMember' | 'activeLessonRecord'

/**
 * The record that the page before has handed over. A page opened by its address has none: `load` fetches it, or the page
 * says what is missing and goes back.
 */
export function useHanded<K extends Handed>(
  key: K,
  missing: string,
  load?: () => Promise<ServiceResult<Tasks[K]>>,
): ComputedRef<Tasks[K] | undefined> {
  const tasks = useTaskStore()
  const giveUp = useWayOut()
  onLoad(async () => {
    if (tasks[key].objectId) return
    const found = await load?.()
    if (found?.data) tasks[key] = found.data
    else giveUp(missing)
  })
  return computed(() => (tasks[key].objectId ? tasks[key] : undefined))
}
