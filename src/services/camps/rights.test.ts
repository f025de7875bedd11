import { expect, it } from 'vitest'
import type { HandedRow } from '@/data/rows'
import { create, pointer } from '../request'
import { testPhone, testServer } from '../testing/testPhone'
import { getCampRights, isServiceStaff, roleOf } from './rights'

const server = testServer()
const member = (role: '1' | '2', authority?: 'admin' | 'kf', creater = 'somebody') =>
  ({
    authority,
    userInfo: { objectId: 'me', role },
    campInfo: { creater: { objectId: creater } },
  }) as HandedRow<'campMember'>

it.each([
  ['admin', member('2', 'admin')],
  ['admin', member('1', 'kf')],
  ['student', member('2', 'kf')],
  ['leader', member('1', undefined, 'me')],
  ['teacher', member('1')],
  ['student', member('2', undefined, 'me')],
])('%s', (role, given) => {
  expect(roleOf(given)).toBe(role)
})

it('lets the creator lead without a membership, and strangers do nothing', async () => {
  await testPhone(server.address, 'teacher009', { role: '1' }).use()
  const creater = pointer('appUserInfo', 'teacher009')
  const camp = await create('musicCamp', { name: '新营', code: '', type: 'multi-instrument', status: 'valid', creater })
  expect(await getCampRights(camp.objectId)).toEqual({ role: 'leader', manages: true, leads: true })

  await testPhone(server.address, 'teacher008', { role: '1' }).use()
  expect(await getCampRights(camp.objectId)).toEqual({ role: undefined, manages: false, leads: false })
  expect(await isServiceStaff()).toBe(false)
})
