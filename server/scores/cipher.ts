import { createCipheriv } from 'node:crypto'

/** DES in CBC mode, as Base64. Node has no plain DES any more; triple DES with one key thrice is the same. */
export function encipher(text: string, key: string, iv: string): string {
  const cipher = createCipheriv('des-ede3-cbc', key.repeat(3), iv)
  return cipher.update(text, 'utf8', 'base64') + cipher.final('base64')
}
