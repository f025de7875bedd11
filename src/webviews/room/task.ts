import type { Entry } from '@/data/rooms'
import { ask } from './outside'

/** What the app hands over: the plugin's method and its record. */
export interface Task {
  task: 'room'
  method: Entry['method']
  params: Partial<
    Record<'channel' | 'token' | 'boardRoomUUID' | 'buildVersion' | 'bmobUserId' | 'nickName', string>
  > & {
    uid?: string | number
    isVisitor?: string
    type?: string
  }
}

/**
 * A camp's lesson comes with its option in place of a whiteboard, and without a token. One that was given has run out
 * when somebody enters again after an hour.
 */
export async function entryOf({ method, params }: Task, isAgain: boolean): Promise<Omit<Entry, 'seat' | 'media'>> {
  const { channel = '', boardRoomUUID = '', buildVersion = '', bmobUserId = '', nickName = '', isVisitor } = params
  const option = buildVersion.startsWith('urlOption_') ? JSON.parse(decodeURIComponent(boardRoomUUID)) : undefined
  const token = (!isAgain && params.token) || (await newToken(channel))
  return { method, channel, token, user: bmobUserId, nickName, isVisitor: isVisitor === 'isVisitor', option }
}

async function newToken(channel: string): Promise<string> {
  const { token = '' } = await ask<{ token?: string }>('/agoraServer/getRtcTokenByUId', {
    channel,
    uid: Math.floor(Math.random() * 10_000),
  })
  return token
}
