import { createHash, randomBytes } from 'node:crypto'
import type { Settings } from '../settings'
import { fits } from './passwords'
import { Refusal } from './refusal'
import type { Row, Store } from './store'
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

  return {
    /** By password, the phone serving as user name, or by SMS code. A cancelled login answers too. */
    signIn(body: unknown) {
      const given = fields(body)
      if ('smsCode' in given) {
        const user = byPhone(provenPhone(given, given.smsCode))
        if (user) return withSession(user)
      } else if (typeof given.username === 'string') {
        const user = byPhone(given.username)
        const password = user && store.get('_Password', user.objectId)
        if (password && fits(given.password, password)) return withSession(user)
      }
      throw new Refusal(101, 'wrong user name or password')
    },

    /** With a password this signs up; without one it also signs in a known phone. */
    signUp(body: unknown) {
      const { smsCode, ...given } = fields(body)
      const phone = provenPhone(given, smsCode)
      const known = byPhone(phone)
      if (known && !('password' in given)) return withSession(known)
      const username = String(given.username ?? phone)
      if (known ?? byPhone(username)) throw new Refusal(202, 'the phone number or user name is taken')
      return withSession(store.create('_User', { ...given, username, mobilePhoneNumber: phone }))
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

    resetPassword(body: unknown, code: string) {
      const { password, ...given } = fields(body)
      const user = byPhone(provenPhone(given, code))
      if (!user) throw new Refusal(101, 'no such user')
      store.update('_User', user.objectId, { password: password as string })
      return { msg: 'ok' }
    },

    /** Every other table answers without a token: the app has none after a restart. */
    checkOwner(id: string | undefined, token: unknown) {
      const session = typeof token === 'string' && store.get('_Session', hashOf(token))
      const isOwn = session && session.user === id && new Date(session.createdAt) > daysAgo(SESSION_DAYS)
      if (!isOwn) throw new Refusal(206, 'only users themselves change their login')
    },
  }
}

function fields(body: unknown): Fields {
  if (!isFields(body)) throw new Refusal(107, 'no JSON object')
  return body
}

function checkPhone(phone: unknown): asserts phone is string {
  if (typeof phone !== 'string' || !phone) throw new Refusal(301, 'no phone number')
}
