import type { Entry } from '@/data/rooms'
import { request } from '@/phone'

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

/** What the app around this page says. */
const hear = (listener: (data: unknown) => void) =>
  addEventListener('message', ({ source, data }) => source === parent && listener(data))

/** Who is signed in. Alone in a browser nobody says it. */
const login = new Promise<string>((resolve) => {
  hear((data) => typeof Object(data).login === 'string' && resolve(Object(data).login))
  if (parent === window) resolve('')
})
parent.postMessage('login?', '*')

let onBack = () => {}
hear((data) => data === 'back' && onBack())
/** Takes the phone's back key, as long as something would be lost with this page. */
export function takeBackKey(run?: () => void) {
  onBack = run ?? (() => {})
  parent.postMessage({ wantsBack: !!run }, '*')
}

const PATIENCE = 5000

/** With a body it is posted. */
export async function ask<T>(path: string, body?: object): Promise<T> {
  const token = await login
  const headers = token ? { 'x-bmob-session-token': token } : undefined
  const method = body ? 'POST' : 'GET'
  // a line can break without a word
  const { status, data } = await request({ url: path, method, headers, data: body, timeout: PATIENCE })
  if (status >= 300) throw new Error(`${path}: ${status}`)
  return data as T
}
