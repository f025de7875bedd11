import { HOUR } from '../../src/data/durations'
import { signer } from '../ground/secret'

/** Lets somebody into one channel, for an hour. */
export function tokensWith(secret: string) {
  const { sign, isSigned } = signer(secret)
  return {
    make(channel: string, uid: string, now = Date.now()): string {
      const until = String(now + HOUR)
      const name = Buffer.from(uid).toString('base64url')
      return [name, until, sign(channel, name, until)].join('.')
    },
    opens(channel: string, token: string, now = Date.now()): boolean {
      const [name = '', until = '', signature] = token.split('.')
      return isSigned([channel, name, until], signature) && now < Number(until)
    },
  }
}
