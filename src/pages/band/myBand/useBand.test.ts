import { expect, it } from 'vitest'
import { nameMember } from '@/services/bands'
import { create, pointer } from '@/services/request'
import { testPhone, testServer } from '@/services/testing/testPhone'
import { useBand } from './useBand'

const server = testServer()

it('shows the band that one leads, whichever others one has joined since', async () => {
  await testPhone(server.address, 'teacher002', { role: '1' }).use()
  const creator = pointer('appUserInfo', 'teacher001')
  const other = await create('bandList', { bandName: '别的乐团', className: '管乐团', partList: ['长笛'], creator })
  const place = { band: pointer('bandList', other.objectId), partName: '长笛', role: '2' } as const
  const { objectId } = await create('bandUserRelation', { ...place, member: pointer('appUserInfo', 'teacher002') })
  await nameMember(objectId, '周老师')

  const { content, load } = useBand()
  await load()
  expect(content.value).toMatchObject({ role: '0', band: { bandName: '晨曦管乐团' } })
})
