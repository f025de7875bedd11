import { VIDEO_APP_ID, WEB_HOST } from '@/data/config'
import type { HandedRow } from '@/data/rows'
import { answer, httpAjax } from '../request'

/** Lets a user into a channel of the video service, for an hour. */
export const getRtcToken = (channel: string, uid: number) =>
  answer(async () => {
    const url = `${WEB_HOST}/agoraServer/getRtcTokenByUId`
    const { code, token } = await httpAjax<{ code: string; token?: string }>(url, 'POST', { channel, uid }, true)
    return code === '0000' ? token : undefined
  })

/** What the video service wants of somebody who enters a room. Owners are known by their uid, from 50000 on. */
export async function getRoomChannelParams(
  { code: channel = '', userInfo }: HandedRow<'musicClassRoom'>,
  userId: string,
) {
  const uid = (userInfo?.objectId === userId ? 50_000 : 0) + Math.floor(Math.random() * 10_000)
  const token = await getRtcToken(channel, uid)
  return token.code === '0000' ? { ...token, data: { appId: VIDEO_APP_ID, channel, uid, token: token.data } } : token
}
