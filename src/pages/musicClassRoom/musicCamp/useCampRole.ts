import { ref, shallowRef } from 'vue'
import type { HandedRow } from '@/data/rows'
import { dialogs, storage } from '@/phone'
import { type CampRole, getCampRelationByUserIdAndCampId, getUserCampRole, roleOf } from '@/services/camps'
import { me } from '@/services/currentUser'
import { useAppStore, useTaskStore } from '@/store'

type Member = HandedRow<'campMember'>

/** Which camp the tab shows, and what the user is in it: the camp switched to, else the one that the user belongs to first. */
export function useCampRole() {
  const role = ref<CampRole | 'none'>('none')
  const loadingState = ref<'INIT' | 'load-success' | 'load-fail'>('INIT')
  const campInfo = shallowRef<HandedRow<'musicCamp'>>({})
  const campRelation = shallowRef<Member>({})

  function show(as: CampRole, member: Member) {
    useTaskStore().setCampRelation(member)
    useAppStore().setCampMember(member)
    campInfo.value = member.campInfo ?? {}
    campRelation.value = member
    role.value = as
  }

  async function getUserPageRole() {
    const found = await getUserCampRole(me().objectId)
    loadingState.value = found.code === '0000' ? 'load-success' : 'load-fail'
    if (found.code !== '0000') return
    if (found.role === 'teacher' || found.role === 'student') return show(roleOf(found.data), found.data)
    if (found.role === 'leader') {
      campInfo.value = found.data
      campRelation.value = {}
    }
    role.value = found.role
  }

  async function switch2AdminView(campId: string, recorded: CampRole) {
    role.value = 'none'
    loadingState.value = 'INIT'
    const { code, data } = await getCampRelationByUserIdAndCampId(me().objectId, campId)
    if (!data) {
      loadingState.value = 'load-fail'
      // who no longer belongs to it finds the own camp at the next refresh
      if (code === '0000') storage.remove('MUSIC_CAMP_SWITCH_ADMIN')
      return dialogs.toast('查找训练营信息失败')
    }
    // the record may be older than the right; who leads a camp may look at it as a teacher
    const allowed = roleOf(data)
    show(recorded === 'teacher' && allowed === 'leader' ? recorded : allowed, data)
  }

  function initCampRole() {
    const switched = storage.get('MUSIC_CAMP_SWITCH_ADMIN')
    return switched?.campId ? switch2AdminView(switched.campId, switched.role) : getUserPageRole()
  }
  return { role, loadingState, campInfo, campRelation, initCampRole, getUserPageRole }
}
