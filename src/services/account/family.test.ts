/*
 * Runs sign-up, messenger binding and its move between two children's profiles against a test
 * server. Each child has a phone of their own, and `comes` has to be called before acting as that
 * child, because requests, storage and store follow the phone at hand. All tests share one
 * messenger identity, MOTHER, so who holds it at the end of a test matters to the next.
 */
import { beforeAll, expect, it, vi } from 'vitest'
import { storage } from '@/phone'
import { useAppStore, useUserStore } from '@/store'
import { createOnce, dataOf, find, get, save, update } from '../request'
import { getUserInfoByUnionId, hasFreedRooms, NEW_TO_ROOMS, registerUserInfo } from '../rooms'
import { testPhone, testServer } from '../testing/testPhone'
import {
  getUserInfoFormWeChat,
  initYueliUserInfo,
  reloadAppUserInfo,
  tolvUserLogin,
  tolvUserRegister,
  updataUserInfoFormWeChat,
} from '.'

const server = testServer()
// Failed messenger sign-ins are logged, and the last test provokes one on purpose.
beforeAll(() => void vi.spyOn(console, 'error').mockImplementation(() => {}))

const CODE = '123456'
const MOTHER = { openId: 'open-new-009', unionId: 'union-new-009', nickName: '妈妈', avatarUrl: '/mother.png' }
const messenger = {
  signIn: async () => {},
  async userInfo() {
    // The server supplies the token, because `getUserInfoFormWeChat` stores it as SESSION_TOKEN
    // and later requests must be accepted with it.
    const answer = await fetch(`${server.address}/messenger/signIn`, {
      method: 'POST',
      body: JSON.stringify(MOTHER),
      headers: { 'Content-Type': 'application/json' },
    })
    return { ...MOTHER, gender: 2, city: '', province: '', country: '', token: (await answer.json()).token }
  },
}
/**
 * Agrees unless a test queues another answer, which serves one question only. The calls add up
 * over the tests.
 */
const modal = vi.fn(async () => 'confirm' as 'confirm' | 'cancel' | 'dismissed')

/** A phone whose requests prove the login that it keeps. `breaks` says where its line is dead for a moment. */
function phoneOf(breaks = (_url: string) => false) {
  const phone = testPhone(server.address, '')
  phone.between = async ({ url }, pass) => {
    if (breaks(url)) throw new Error('the connection broke')
    // Read anew for each request, so a login kept halfway through a test proves the very next one.
    phone.token = storage.get('SESSION_TOKEN') || 'nobody'
    return pass()
  }
  return { phone, use: () => phone.use({ messenger, dialogs: { modal, toast() {} } }) }
}

/** A child with a phone of their own. `comes` makes it the one at hand. */
async function child(mobilePhoneNumber: string) {
  const { phone, use } = phoneOf()
  await use()
  const account = { mobilePhoneNumber, username: mobilePhoneNumber, password: 'secret-1' }
  const { objectId } = await tolvUserRegister(false, account, CODE)
  return {
    objectId,
    async comes() {
      await use()
      // `phone.token` is what this phone's last request carried, so a child resumes the login they
      // left with, even one that has since become invalid.
      storage.set('SESSION_TOKEN', phone.token)
      useAppStore().setUserInfo({ ...useAppStore().userInfo, objectId })
    },
  }
}

/** By the staff: people themselves only bind it to somebody else. */
async function freeMessenger(profile: string) {
  // This puts another phone at hand; a child has to call `comes` again before going on.
  await testPhone(server.address, '').use()
  await update('appUserInfo', profile, { unionId: '' })
}

it('leaves a child who binds the messenger of a mother the name and the picture that are there', async () => {
  const yu = await child('13700000007')
  const own = { nickName: '小鱼', avatarUrl: '/yu.png' }
  await update('appUserInfo', yu.objectId, own)
  await yu.comes()
  await updataUserInfoFormWeChat('13700000007')
  // The messenger offers 妈妈 and /mother.png, but only fills what is missing: here the unionId, and
  // the gender, which arrives as 2 and is stored as '2'.
  const bound = { ...own, unionId: MOTHER.unionId, gender: '2' }
  expect([useAppStore().userInfo, await get('appUserInfo', yu.objectId)]).toMatchObject([own, bound])
  // The third test expects its first binding to raise no question, so the identity must be free
  // again.
  await freeMessenger(yu.objectId)
})

it('binds the messenger to who is signed in, though their number has an older profile', async () => {
  const mobilePhoneNumber = '13700000008'
  // by the staff
  await testPhone(server.address, '').use()
  // Created before the child signs up, so two profiles share the number and a lookup by number
  // alone could pick the wrong one.
  const older = await createOnce('appUserInfo', { mobilePhoneNumber, bmob_owner_id: '' }, { mobilePhoneNumber })
  const yu = await child(mobilePhoneNumber)
  await yu.comes()
  await updataUserInfoFormWeChat(mobilePhoneNumber)
  expect(await get('appUserInfo', yu.objectId)).toMatchObject({ unionId: MOTHER.unionId })
  expect(await get('appUserInfo', older.objectId)).not.toHaveProperty('unionId')
  await freeMessenger(yu.objectId)
})

it('leads the messenger of a mother from one child to the other only when asked, and mixes up neither', async () => {
  const [yu, an] = [await child('13700000001'), await child('13700000002')]
  await yu.comes()
  expect(await updataUserInfoFormWeChat('13700000001')).toBe(true)
  expect(modal).not.toHaveBeenCalled()
  // From here yu's phone carries the messenger's token instead of the one from signing up.
  expect(await getUserInfoFormWeChat()).toBe('wxLogin')
  await initYueliUserInfo()
  const { objectId: roomUser } = dataOf(await registerUserInfo())
  // Filed under the mother's unionId, to show below that papers stay with yu when the messenger
  // moves.
  await save('yueliRecord', 'a paper', { unionId: MOTHER.unionId, questionList: '[]' })

  // the back key, and a no
  await an.comes()
  for (const answer of ['dismissed', 'cancel'] as const) {
    modal.mockResolvedValueOnce(answer)
    await expect(updataUserInfoFormWeChat('13700000002')).rejects.toEqual({ code: 'cancelled' })
  }
  // The holder's number shows without its middle four digits: 13700000001 reads 137****0001.
  const question = /^这个微信已绑定 137\*{4}0001，改绑到这里？\n.*打不开云琴房/
  expect(modal).toHaveBeenCalledWith(expect.objectContaining({ content: expect.stringMatching(question) }))
  await yu.comes()
  expect(await reloadAppUserInfo()).toMatchObject({ objectId: yu.objectId, unionId: MOTHER.unionId })

  await an.comes()
  // a second tap, too
  for (const _twice of [1, 2]) expect(await updataUserInfoFormWeChat('13700000002')).toBe(true)
  // Two refusals and the first tap make three; the second tap finds the messenger already bound
  // here and asks nothing.
  expect(modal).toHaveBeenCalledTimes(3)
  // the other child goes by her name
  expect(await get('appUserInfo', an.objectId)).toMatchObject({ nickName: '', avatarUrl: '' })
  expect(await getUserInfoFormWeChat()).toBe('wxLogin')
  expect(useAppStore().userInfo.objectId).toBe(an.objectId)
  // Under her unionId the rooms now start empty, so an doesn't get to see yu's papers.
  expect(await find('yueliRecord', { where: { unionId: MOTHER.unionId } })).toEqual([])
  expect(await getUserInfoByUnionId(MOTHER.unionId)).toMatchObject({ code: NEW_TO_ROOMS })

  // the other phone is told to sign in again, and finds everything
  await yu.comes()
  await expect(reloadAppUserInfo()).rejects.toMatchObject({ code: 119 })
  expect(await tolvUserLogin('13700000001', CODE, false)).toMatchObject({ objectId: yu.objectId, unionId: '' })
  // The paper has moved to the id in the profile's `yueli`, which needs no messenger.
  const { yueli } = await get('appUserInfo', yu.objectId)
  expect(await find('yueliRecord', { where: { unionId: yueli!.objectId } })).toHaveLength(1)
  expect(await hasFreedRooms()).toBe(true)
  // An holds the messenger by now, so this asks once more and gets the default yes. The same room
  // user comes back, not a new one.
  await updataUserInfoFormWeChat('13700000001')
  // wherever they have bound it
  expect(dataOf(await getUserInfoByUnionId(MOTHER.unionId)).objectId).toBe(roomUser)
  expect(await hasFreedRooms()).toBe(false)
})

it.each([
  ['confirm', '13700000003', '13700000004'],
  ['cancel', '13700000005', '13700000006'],
] as const)('asks as well who signs up by it, and lets them in either way: %s', async (answer, first, second) => {
  const holder = await child(first)
  // Must come before an answer is queued: an earlier test or row left the messenger with somebody
  // else, and this question would use that answer up.
  await updataUserInfoFormWeChat(first)
  // it can't be asked for a moment whose the messenger is, so the app asks for the phone number
  let isDead = true
  // The callback reads `isDead` at each request, so clearing it below mends the line of this same
  // phone.
  await phoneOf((url) => isDead && url.includes('appUserInfo')).use()
  expect(await getUserInfoFormWeChat()).toBe('unknown')
  isDead = false
  modal.mockResolvedValueOnce(answer)
  const isMoved = answer === 'confirm'
  // `wxAuthData` is there despite the failure, as the identity is kept before the profile is
  // looked up.
  const entered = await tolvUserRegister(useUserStore().wxAuthData, { mobilePhoneNumber: second }, CODE)
  expect(entered).toMatchObject({ mobilePhoneNumber: second, unionId: isMoved ? MOTHER.unionId : '' })
  await holder.comes()
  expect(await reloadAppUserInfo()).toMatchObject({ unionId: isMoved ? '' : MOTHER.unionId })
})
