import { createHash, randomBytes } from 'node:crypto'
import type { Settings } from '../settings'
import { fitsAsync, hashedAsync } from './passwords'
import { Refusal } from './refusal'
import type { Changes, Row, Store } from './store'
import type { AllTables } from './tables'
import { dateValue } from './time'
import { isFields, type Fields } from './values'

const SESSION_DAYS = 7
const hashOf = (token: string) => createHash('sha256').update(token).digest('hex')
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000)

export type Users = ReturnType<typeof createUsers>

/** Sign-in, sign-up and SMS codes. The development code works for every phone, asked for or not. */
export function createUsers(store: Store, settings: Pick<Settings, 'smsCode'>) {
  const codesSent = new Map<string, number>()

  const byPhone = (phone: string): Row<'_User'> | undefined =>
    store.find('_User', { where: { $or: [{ mobilePhoneNumber: phone }, { username: phone }] }, limit: 1 })[0]

  /** The phone of a request that proves it with a code. */
  function provenPhone({ mobilePhoneNumber: phone }: Fields, code: unknown): string {
    checkPhone(phone)
    if (code !== settings.smsCode) throw new Refusal(207, 'wrong SMS code')
    return phone
  }

  function withSession(user: Row<'_User'>): Row<'_User'> & { sessionToken: string } {
    const sessionToken = randomBytes(24).toString('base64url')
    store.together(() => {
      const old = store.find('_Session', { where: { createdAt: { $lt: dateValue(daysAgo(SESSION_DAYS)) } } })
      for (const { objectId } of old) store.remove('_Session', objectId)
      store.create('_Session', { user: user.objectId }, { objectId: hashOf(sessionToken) })
    })
    return { ...user, sessionToken }
  }

  /** A new password ends every session but the one that sets it. */
  function change(id: string, changes: Fields, token = ''): Row<'_User'> {
    const others = { where: { user: id, objectId: { $ne: hashOf(token) } } }
    return store.together(() => {
      if ('password' in changes)
        for (let found; (found = store.find('_Session', others)).length;)
          for (const { objectId } of found) store.remove('_Session', objectId)
      return store.update('_User', id, changes as Changes<'_User'>)
    })
  }

  return {
    /** By password, the phone serving as user name, or by SMS code. A cancelled login answers too. */
    async signIn(body: unknown) {
      const given = fields(body)
      if ('smsCode' in given) {
        const user = byPhone(provenPhone(given, given.smsCode))
        if (user) return withSession(user)
      } else if (typeof given.username === 'string') {
        const user = byPhone(given.username)
        const password = () => user && store.get('_Password', user.objectId)
        const known = password()
        const isRight = known && (await fitsAsync(given.password, known))
        // it may have changed meanwhile
        if (isRight && password()?.hash === known.hash) return withSession(user!)
      }
      throw new Refusal(101, 'wrong user name or password')
    },

    /** With a password this signs up; without one it also signs in a known phone. */
    async signUp(body: unknown) {
      const { smsCode, ...given } = await withHash(body)
      const phone = provenPhone(given, smsCode)
      const known = byPhone(phone)
      if (known && !('password' in given)) return withSession(known)
      // with another phone's number for a user name, that one's owner would end up in this login
      if (known || (given.username ?? phone) !== phone) throw new Refusal(202, 'the phone number or user name is taken')
      const login = { ...given, username: phone, mobilePhoneNumber: phone }
      return withSession(store.create('_User', login as AllTables['_User']))
    },

    sendCode(body: unknown) {
      const { mobilePhoneNumber: phone } = fields(body)
      checkPhone(phone)
      if (Date.now() - (codesSent.get(phone) ?? 0) < 60_000) throw new Refusal(10007, 'a code a minute')
      codesSent.set(phone, Date.now())
      return { smsId: randomBytes(5).toString('hex') }
    },

    checkCode(body: unknown, code: string) {
      provenPhone(fields(body), code)
      return { msg: 'ok' }
    },

    async resetPassword(body: unknown, code: string) {
      const { password, ...given } = await withHash(body)
      const user = byPhone(provenPhone(given, code))
      if (!user) throw new Refusal(101, 'no such user')
      change(user.objectId, { password })
      return { msg: 'ok' }
    },

    /** What users write into their own login. */
    async changeOwn(id: string, body: unknown, token: unknown) {
      const changes = await withHash(body)
      this.checkOwner(id, token)
      const login = store.get('_User', id) as Fields | undefined
      // a code has proven that phone and no other
      for (const name of ['username', 'mobilePhoneNumber'])
        if (name in changes && changes[name] !== login?.[name])
          throw new Refusal(202, 'a login keeps its phone number and user name')
      return change(id, changes, String(token))
    },

    /** Every other table answers without a token: the app has none after a restart. */
    checkOwner(id: string | undefined, token: unknown) {
      const session = typeof token === 'string' && store.get('_Session', hashOf(token))
      const isOwn = session && session.user === id && new Date(session.createdAt) > daysAgo(SESSION_DAYS)
      if (!isOwn) throw new Refusal(206, 'only users themselves change their login')
    },
  }
}

/** The fields of a request. A password is hashed before anything is looked up, since much can change meanwhile. */
async function withHash(body: unknown): Promise<Fields> {
  const given = fields(body)
  return 'password' in given ? { ...given, password: await hashedAsync(given.password) } : given
}

function fields(body: unknown): Fields {
  if (!isFields(body)) throw new Refusal(107, 'no JSON object')
  return body
}

function checkPhone(phone: unknown): asserts phone is string {
  if (typeof phone !== 'string' || !phone) throw new Refusal(301, 'no phone number')
}
