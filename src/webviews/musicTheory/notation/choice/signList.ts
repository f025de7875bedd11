import { keyNameOf, MAJOR, MINOR } from '../../shared/tables/keys'

/** The signatures by their two keys: "D_b" has two sharps. */
export const signList = MAJOR.map((major, i) => `${major}_${MINOR[i]}`)

const keysOf = (sign: string) => sign.split('_')
export const signOf = (key: unknown) => signList.find((sign) => keysOf(sign).includes(key as string)) ?? ''

/** "D_b" as the answers to scales keep it: "D_Bm". */
export const valueOf = (sign: string) => sign && keysOf(sign).map(keyNameOf).join('_')
export const signFor = (value = '') => signList.find((sign) => valueOf(sign) === value) ?? ''

/** As the stave spells its major key. */
export const staveKeyOf = (sign: string) => keyNameOf(keysOf(sign)[0]!)

/** The key that was asked for, if it has this signature; else the major one. */
export const keyAnswered = (sign: string, expected: unknown) =>
  keysOf(sign).find((key) => key === expected) ?? keysOf(sign)[0]!
