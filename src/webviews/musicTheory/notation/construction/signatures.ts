import { keyNameOf } from '../../shared/tables/keys'
import { signList } from '../choice/signList'

/** "D_b" as answers keep it: "D_Bm". */
export const valueOf = (sign: string) => sign && sign.split('_').map(keyNameOf).join('_')
export const signFor = (value = '') => signList.find((sign) => valueOf(sign) === value) ?? ''
