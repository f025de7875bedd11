import { expect, it } from 'vitest'
import { OFFICIAL_CAMP } from '@/data/camps'
import { storage } from '@/phone'
import type { CampRole } from '@/services/camps'
import { toCamp, toUser } from '@/services/camps/pointers'
import { create } from '@/services/request'
import { testPhone, testServer } from '@/services/testing/testPhone'
import { useCampRole } from './useCampRole'

const server = testServer()
const campId = OFFICIAL_CAMP.objectId
const quiet = { dialogs: { toast() {} } }

it.each<[string, CampRole, CampRole]>([
  ['manager001', 'admin', 'admin'],
  ['teacher002', 'leader', 'leader'],
  // the right was taken away since
  ['teacher001', 'admin', 'teacher'],
  ['student001', 'admin', 'student'],
  // who leads a camp may look at it as a teacher
  ['teacher002', 'teacher', 'teacher'],
])('shows %s, who has switched to the camp as %s, what the %s sees', async (userId, role, shown) => {
  await testPhone(server.address, userId).use(quiet)
  storage.set('MUSIC_CAMP_SWITCH_ADMIN', { campId, role })
  const page = useCampRole()
  await page.initCampRole()
  expect(page.role.value).toBe(shown)
})

it('opens for managers the camp that they manage, on a phone that has never switched', async () => {
  await testPhone(server.address, 'student006').use(quiet)
  const room = { boardRoomUUID: '', code: '', name: '', remarkName: '', status: 'valid' } as const
  const campInfo = toCamp('camp000002')
  await create('campMember', { ...room, campInfo, userInfo: toUser('student006'), authority: 'admin' })
  const page = useCampRole()
  await page.initCampRole()
  expect([page.campInfo.value.objectId, page.role.value]).toEqual([campInfo.objectId, 'admin'])
})
