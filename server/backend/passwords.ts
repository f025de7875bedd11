import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'
import { Refusal } from './refusal'

export interface Password {
  salt: string
  hash: string
}

const hashOf = (password: string, salt: string) => scryptSync(password, salt, 32)

export function hashed(password: unknown): Password {
  if (typeof password !== 'string' || !password) throw new Refusal(107, 'a password is a text')
  const salt = randomBytes(16).toString('hex')
  return { salt, hash: hashOf(password, salt).toString('hex') }
}

export const fits = (password: unknown, { salt, hash }: Password): boolean =>
  typeof password === 'string' && timingSafeEqual(hashOf(password, salt), Buffer.from(hash, 'hex'))
