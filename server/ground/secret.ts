import { type BinaryToTextEncoding, createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const LENGTH = 64

/** A secret that this server made for itself and keeps over restarts. */
export function ownSecret(dataDir: string, name: string): string {
  const path = join(dataDir, `${name}.secret`)
  const known = existsSync(path) ? readFileSync(path, 'utf8') : ''
  // a full disk leaves an empty file, by which everybody could sign
  if (known.length >= LENGTH) return known
  const secret = randomBytes(LENGTH / 2).toString('hex')
  mkdirSync(dataDir, { recursive: true })
  writeFileSync(path, secret, { mode: 0o600 })
  return secret
}

/** Signs texts as a list, so that what is signed for one purpose never passes for another. */
export function signer(secret: string, hash = 'sha256', form: BinaryToTextEncoding = 'hex') {
  const sign = (...texts: (string | undefined)[]) => createHmac(hash, secret).update(JSON.stringify(texts)).digest(form)
  return {
    sign,
    isSigned(texts: (string | undefined)[], signature = ''): boolean {
      const [wanted, given] = [Buffer.from(sign(...texts)), Buffer.from(signature)]
      return wanted.length === given.length && timingSafeEqual(wanted, given)
    },
  }
}
