import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openStore, type Store } from './store'
import { createUsers, type Users } from './users'

const dataDir = mkdtempSync(join(tmpdir(), 'users-'))
let store: Store
let users: Users
beforeAll(() => {
  store = openStore({ dataDir })
  users = createUsers(store, { smsCode: '123456' })
})
afterAll(() => {
  store.close()
  rmSync(dataDir, { recursive: true })
})

const HERE = '10.0.0.1'
const signUp = (phone: string) =>
  users.signUp({ mobilePhoneNumber: phone, smsCode: '123456', password: 'first-one' }, HERE)
const signIn = (username: string, password: string) => users.signIn({ username, password }, HERE)

// a password is weighed for some 50 ms, and others ask meanwhile

it('sets no password for a session that ends meanwhile', async () => {
  const { objectId, sessionToken } = await signUp('100')
  const changing = users.changeOwn(objectId, { password: 'other-one' }, sessionToken)
  users.signOut(sessionToken)
  await expect(changing).rejects.toMatchObject({ code: 206 })
  expect(await signIn('100', 'first-one')).toMatchObject({ objectId })
})

it('lets nobody in by a password that is replaced meanwhile', async () => {
  const { objectId } = await signUp('200')
  const entering = signIn('200', 'first-one')
  store.update('_User', objectId, { password: 'other-one' } as object)
  await expect(entering).rejects.toMatchObject({ code: 101 })
})

it('counts guesses that come all at once', async () => {
  await signUp('300')
  const guesses = Array.from({ length: 30 }, () => signIn('300', 'wrong-one').catch(({ code }) => code))
  expect(new Set(await Promise.all(guesses))).toEqual(new Set([101, 10007]))
})
