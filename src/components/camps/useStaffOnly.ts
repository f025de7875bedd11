import { ref } from 'vue'
import { onLoad } from '@/phone'
import { isServiceStaff } from '@/services/camps'
import { useWayOut } from '@/ui'

/** For pages of the makers' staff: true once it is sure that the user belongs to them; others are sent back. */
export function useStaffOnly() {
  const isStaff = ref(false)
  const giveUp = useWayOut()
  onLoad(async () => {
    const found = await isServiceStaff().catch(() => undefined)
    isStaff.value = !!found
    if (!found) giveUp(found === undefined ? '查询失败' : '没有权限')
  })
  return isStaff
}
