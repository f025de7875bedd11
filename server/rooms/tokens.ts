import { createHmac, timingSafeEqual } from 'node:crypto'

const HOUR = 3_600_000

/** Lets somebody into one channel, for an hour. */
export function tokensWith(secret: string) {
  const sign = (channel: string, uid: string, until: string) =>
    createHmac('sha256', secret)
      .update(JSON.stringify([channel, uid, until]))
      .digest('hex')

  return {
    make(channel: string, uid: string, now = Date.now()): string {
      const until = String(now + HOUR)
      return [encodeURIComponent(uid), until, sign(channel, uid, until)].join('.')
    },
    opens(channel: string, token: string, now = Date.now()): boolean {
      const [uid = '', until = '', signature = ''] = token.split('.')
      const wanted = Buffer.from(sign(channel, decodeURIComponent(uid), until))
      const given = Buffer.from(signature)
      return wanted.length === given.length && timingSafeEqual(wanted, given) && now < Number(until)
    },
  }
}
