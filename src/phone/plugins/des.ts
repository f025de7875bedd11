import { CBC, DES } from 'des.js'

const bytesOf = (text: string) => new TextEncoder().encode(text)

/** Takes a file as Base64 text; key and vector have 8 characters each. Throws for what another key has enciphered. */
export function decipherDes(text: string, key: string, iv: string): string {
  const des = CBC.instantiate(DES).create({ type: 'decrypt', key: bytesOf(key), iv: bytesOf(iv) })
  const secret = Uint8Array.from(atob(text), (sign) => sign.charCodeAt(0))
  return new TextDecoder('utf-8', { fatal: true }).decode(Uint8Array.from([...des.update(secret), ...des.final()]))
}
