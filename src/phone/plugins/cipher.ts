import { arriving } from '../arriving'
import { phoneError } from '../error'
import type { PhoneSettings } from '../settings'
import type { Cipher } from './contract'

type ScoreCipher = Pick<PhoneSettings, 'scoreKey' | 'scoreIv'>

export async function decipher(text: string, { scoreKey, scoreIv }: ScoreCipher): Promise<string> {
  const { decipherDes } = await arriving(import('./des'))
  try {
    return decipherDes(text, scoreKey, scoreIv)
  } catch (error) {
    throw phoneError('failed', (error as Error).message)
  }
}

export function cipher(settings: ScoreCipher): Cipher {
  let pieces: string[] = []
  return {
    async connectDecodeSte(piece) {
      pieces.push(piece)
    },
    async decode() {
      const text = pieces.join('')
      pieces = []
      return decipher(text, settings)
    },
    decryptUseDESandKey: (text, scoreKey) => decipher(text, { ...settings, scoreKey }),
  }
}
