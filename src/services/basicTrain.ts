import type { BasicTrainLevel } from '@/data/basicTrain'
import { WEB_HOST } from '@/data/config'
import { answer, httpAjax } from './request'

/** A level as the makers' web host describes it now, past every cache on the way. */
export const getBasicTrain = (type: string) =>
  answer(async () => {
    const address = `${WEB_HOST}/appResource/tolv/brassBasicTrain1.json?ver=${Math.random().toFixed(6).slice(-6)}`
    const levels = await httpAjax<Record<string, BasicTrainLevel>>(address, 'GET', {}, true)
    return Object.hasOwn(levels, type) ? levels[type] : undefined
  })
