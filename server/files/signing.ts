import { randomBytes } from 'node:crypto'
import { MINUTE } from '../../src/data/durations'
import { signer } from '../ground/secret'
import { isPlainName } from './names'

const ACCESS_KEY = 'vexa-media'
const POLICY_MINUTES = 10
const ADDRESS_MINUTES = 60

/** The fields that an upload form brings besides its file. */
export type UploadForm = Partial<Record<'OSSAccessKeyId' | 'signature' | 'policy' | 'key', string>>

interface Policy {
  expiration: string
  conditions: [['starts-with', '$key', string], ['eq', '$who', string]]
}

/** A folder of its own for every upload: phones call every picture IMG_1.jpg. */
export function newFolder(now = new Date()): string {
  const day = [now.getFullYear(), now.getMonth() + 1, now.getDate()].map((part) => String(part).padStart(2, '0'))
  return `u/${day.join('')}/${randomBytes(6).toString('hex')}/`
}

export type Signing = ReturnType<typeof createSigning>

export function createSigning(secret: string) {
  const { sign, isSigned } = signer(secret, 'sha1', 'base64')

  return {
    newPolicy(who: string, now = new Date()) {
      const startsWith = newFolder(now)
      const expiration = new Date(now.getTime() + POLICY_MINUTES * MINUTE).toISOString()
      const content: Policy = {
        expiration,
        conditions: [
          ['starts-with', '$key', startsWith],
          ['eq', '$who', who],
        ],
      }
      const policy = Buffer.from(JSON.stringify(content)).toString('base64')
      return { startsWith, policy, OSSAccessKeyId: ACCESS_KEY, signature: sign(policy) }
    },

    /** Who was given the permission that a form brings; nothing when it brings none. */
    senderOf({ OSSAccessKeyId, signature, policy = '', key = '' }: UploadForm, now = new Date()): string | undefined {
      if (OSSAccessKeyId !== ACCESS_KEY || !isSigned([policy], signature)) return undefined
      const { expiration, conditions } = JSON.parse(Buffer.from(policy, 'base64').toString()) as Policy
      const [[, , startsWith], [, , who]] = conditions
      const isThere = key.startsWith(startsWith) && isPlainName(key.slice(startsWith.length))
      return isThere && now < new Date(expiration) ? who : undefined
    },

    /** The address with a signature that opens it for an hour. `key` names the file below the media store. */
    signAddress(address: URL, key: string, now = new Date()): string {
      const expires = String(Math.floor(now.getTime() / 1000) + ADDRESS_MINUTES * 60)
      const signed = new URL(address)
      signed.searchParams.set('OSSAccessKeyId', ACCESS_KEY)
      signed.searchParams.set('Expires', expires)
      signed.searchParams.set('Signature', sign(key, expires))
      return signed.href
    },

    opens(
      key: string,
      { Expires = '', Signature }: { Expires?: string; Signature?: string },
      now = new Date(),
    ): boolean {
      return isSigned([key, Expires], Signature) && now.getTime() / 1000 < Number(Expires)
    },
  }
}
