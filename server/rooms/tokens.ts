import { createHmac, timingSafeEqual } from 'node:crypto'
import { HOUR } from '../../src/data/durations'

/** Lets somebody into one channel, for an hour. */
export function tokensWith(secret: string) {
  const sign = (channel: string, name: string, until: string) =>
    createHmac('sha256', secret)
      .update(JSON.stringify([channel, name, until]))
      .digest('hex')

  return {
    make(channel: string, uid: string, now = Date.now()): string {
      const until = String(now + HOUR)
      const name = Buffer.from(uid).toString('base64url')
      return [name, until, sign(channel, name, until)].join('.')
    },
    opens(channel: string, token: string, now = Date.now()): boolean {
      const [name = '', until = '', signature = ''] = token.split('.')
      const wanted = Buffer.from(sign(channel, name, until))
      const given = Buffer.from(signature)
      return wanted.length === given.length && timingSafeEqual(wanted, given) && now < Number(until)
    },
  }
}
