import { WEB_HOST } from '@/data/config'
import { answer, httpAjax } from '../request'

/** Lets a user into a channel of the video service, for an hour. */
export const getRtcToken = (channel: string, uid: number) =>
  answer('0001', '0002', async () => {
    const url = `${WEB_HOST}/agoraServer/getRtcTokenByUId`
    const { code, token } = await httpAjax<{ code: string; token?: string }>(url, 'POST', { channel, uid }, true)
    return code === '0000' ? token : undefined
  })
