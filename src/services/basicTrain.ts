import type { BasicTrainLevel } from '@/data/basicTrain'
import { WEB_HOST } from '@/data/config'
import { answer, fetchFresh } from './request'

/** A level as the makers' web host describes it now. */
export const getBasicTrain = (type: string) =>
  answer(async () => {
    const address = `${WEB_HOST}/appResource/tolv/brassBasicTrain1.json`
    const levels = await fetchFresh<Record<string, BasicTrainLevel>>(address)
    return Object.hasOwn(levels, type) ? levels[type] : undefined
  })
