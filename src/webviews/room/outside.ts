import { request } from '@/phone'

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

/** In ms: a line can break without a word. */
const PATIENCE = 5000

/** With a body it is posted. */
export async function ask<T>(path: string, body?: object, timeout = PATIENCE): Promise<T> {
  const token = await login
  const headers = token ? { 'x-bmob-session-token': token } : undefined
  const method = body ? 'POST' : 'GET'
  const { status, data } = await request({ url: path, method, headers, data: body, timeout })
  if (status >= 300) throw new Error(`${path}: ${status}`)
  return data as T
}
