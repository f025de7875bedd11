/*
 * Checks, against a test server, that a phone number used as a name is masked before it is stored,
 * and what joining a camp and listing its orders answer. Each test begins with a user whose name
 * is the own number. The masking cases act through a service and then read the stored row back, so
 * they prove what the server holds and not what the call returned.
 */
import { beforeEach, expect, it } from 'vitest'
import { newDraft } from '@/data/values'
import { initYueliUserInfo, saveNickname } from './account'
import { joinCampByCampNo, selectAllPayOrderByCamp, submitCommitForAnswer } from './camps'
import { find, get, pointer, update } from './request'
import { registerUserInfo } from './rooms'
import { testPhone, testServer } from './testing/testPhone'

const server = testServer()
/**
 * The mask keeps the first three and the last four digits and puts four stars for those between.
 */
const [id, number, masked] = ['student007', '13800000014', '138****0014']

// who signs up by phone has no name, and reads the own number in its place
beforeEach(async () => {
  const user = { nickName: number, mobilePhoneNumber: number, unionId: `union-${Math.random()}` }
  await testPhone(server.address, id, user).use()
  // Empties the name on the server after the user is set up, so that the number can't come from a
  // name stored there.
  await update('appUserInfo', id, { nickName: '' })
})

const check = () => find('musicTaskAnswer', { where: { taskInfo: pointer('musicTask', 'task21days') }, limit: 1 })

it.each<[string, () => Promise<string | undefined>]>([
  [
    'a comment',
    async () => {
      const [answer] = await check()
      await submitCommitForAnswer({ type: 'text', value: '加油' }, answer!.objectId, newDraft())
      // A new comment goes to the end of the list, and the answer may have had others before.
      return (await get('musicTaskAnswer', answer!.objectId)).comment!.at(-1)!.from.name
    },
  ],
  ['a cloud room', async () => (await get('musicClassUser', (await registerUserInfo()).data!.objectId)).nickName],
  [
    'the theory app',
    async () => {
      await initYueliUserInfo()
      return (await find('userApplication', { where: { appUserInfo: pointer('appUserInfo', id) } }))[0]!.nickName
    },
  ],
  [
    'a camp',
    async () => (await get('campMember', (await joinCampByCampNo(3025260, number)).data!.objectId)).remarkName,
  ],
  ['a profile, as it was typed', async () => (await saveNickname(number), (await get('appUserInfo', id)).nickName)],
])('stores no whole phone number as a name in %s', async (_place, stored) => expect(await stored()).toBe(masked))

// All three calls differ in the number alone: a camp of this app answers "0000", the other two are
// refused with "0001".
it.each([
  ['the own one', 3025260, '0000'],
  ['the other app’s', 3025262, '0001'],
  ['the one that reviews the activity', 3025261, '0001'],
])('joins by its number a camp that this app shows: %s', async (_whose, campNo, code) =>
  expect((await joinCampByCampNo(campNo)).code).toBe(code),
)

it('tells a leader who has paid, with the name in the camp', async () => {
  const { results } = (await selectAllPayOrderByCamp('cb46765657', { skip: 0, limit: 1 })).data!
  // The order has to bring its linked rows along, the payer, the member and the course, and not
  // mere pointers to them. Other fields may be there too.
  expect(results[0]).toMatchObject({
    appUserInfo: { mobilePhoneNumber: expect.any(String) },
    courseRelation: { studentMember: { remarkName: expect.any(String) }, course: { courseName: expect.any(String) } },
  })
})
