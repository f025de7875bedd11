import type { TypeCode } from '../../shared/codes'

/** What nobody has to tell apart by ear shares a key. */
const [TRITONES, AUGMENTED] = ['增四减五', '增三_增六_增四六']

const CHORDS = `大三 大六 大四六 小三 小六 小四六 减三 减六 减四六 ${AUGMENTED}`.split(' ')
// below 纯五 there is none
const INTERVALS = ['大二 大三 纯四 纯五 大六 大七 纯八 小二 小三', TRITONES, '', '小六 小七 纯一'].join(' ').split(' ')

export const heardKeys = (type: TypeCode) =>
  type === 'listenchordIdentify' ? { columns: 6, keys: CHORDS } : { columns: 7, keys: INTERVALS }

/** The key that gave an answer. */
export const keyOf = (keys: string[], answer: string) => (answer && keys.find((key) => key.includes(answer))) || ''

/** A key of several names means the right one, if it is among them. */
export function qualityAnswered(key: string, expected: string) {
  if (key === AUGMENTED) return key.split('_').includes(expected) ? expected : '增三'
  return key === TRITONES && ['增四', '减五'].includes(expected) ? expected : key
}
