import { ref, shallowRef } from 'vue'
import type { HandedRow } from '@/data/rows'
import { selectAllCampByuserId } from '@/services/camps'
import { me } from '@/services/currentUser'
import { covered, succeeded } from '@/ui'

/** The user's camps, for the switcher. They are read when it first opens, and again after another one was joined. */
export function useCamps() {
  const campList = shallowRef<HandedRow<'campMember'>[]>([])
  const isSwitching = ref(false)

  async function flashCampList() {
    const found = await covered(() => selectAllCampByuserId(me().objectId), '查询数据中')
    if (!succeeded(found, '查询训练营列表失败')) return false
    campList.value = found.data
    return true
  }
  async function toSwitchCamp() {
    isSwitching.value = !!campList.value.length || (await flashCampList())
  }
  return { campList, isSwitching, toSwitchCamp, flashCampList }
}
