import { ref } from 'vue'
import { onLoad } from '@/phone'
import { type CampRole, getCampRights } from '@/services/camps'
import { useWayOut } from '@/ui'

type Rights = Awaited<ReturnType<typeof getCampRights>>

/** For pages that not everybody may open: answers the user's rights in a camp, or says why not and leaves. */
export function useCampGate() {
  const giveUp = useWayOut()
  return async (campId: string, allows: (rights: Rights) => boolean): Promise<Rights | undefined> => {
    const rights = await getCampRights(campId).catch(() => undefined)
    if (rights && allows(rights)) return rights
    giveUp(rights ? '没有权限' : '查询失败')
  }
}

/** For pages of those who teach in a camp: which one, and what the user is there. */
export function useTaughtCamp() {
  const camp = ref<{ campId: string; role: CampRole }>()
  const enter = useCampGate()
  onLoad(async ({ campId = '' }) => {
    const rights = await enter(campId, ({ role }) => !!role && role !== 'student')
    if (rights?.role) camp.value = { campId, role: rights.role }
  })
  return camp
}
