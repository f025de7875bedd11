// the library's DES alone: the whole of it is many times as large
import 'node-forge/lib/des'
import forge from 'node-forge/lib/forge'

/** Takes a file as Base64 text; key and vector have 8 characters each. */
export function decipherDes(text: string, key: string, iv: string): string {
  const des = forge.cipher.createDecipher('DES-CBC', key)
  des.start({ iv })
  des.update(forge.util.createBuffer(forge.util.decode64(text)))
  if (!des.finish()) throw new Error('not enciphered with this key')
  return des.output.toString()
}
