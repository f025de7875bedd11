import { queryOf } from '../../src/backend/queryOf.ts'
import type { Send } from '../../src/backend/send.ts'
import { tablesOver } from '../../src/backend/tables.ts'

/** The table service at an address, as whoever holds the token asks it. What it refuses ends the bench. */
export function serviceAt(address: string, token = '') {
  const send: Send = async (path, method, data = {}) => {
    const isRead = method === 'GET'
    const query = isRead ? `?${new URLSearchParams(queryOf(data) as Record<string, string>)}` : ''
    const headers = { 'content-type': 'application/json', 'x-bmob-session-token': token }
    const body = isRead ? undefined : JSON.stringify(data)
    const answer = await fetch(`${address}/1/${path}${query}`, { method, headers, body })
    if (answer.ok) return answer.json()
    throw new Error(await answer.text())
  }
  return { send, ...tablesOver(send) }
}

/** Signs in by a phone number, which gets an account if it has none. */
export const signIn = (address: string, mobilePhoneNumber: string, password?: string) =>
  serviceAt(address).send<{ objectId: string; sessionToken: string }>('users', 'POST', {
    mobilePhoneNumber,
    smsCode: process.env.DEV_SMS_CODE ?? '123456',
    password,
  })
