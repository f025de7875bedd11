import { bench } from '../bench'

export interface Model {
  system: 'iOS' | 'Android'
  osVersion: string
  brand: string
  model: string
  /** Height of the status bar where the browser can't tell. */
  statusBar?: number
  /** What the notch covers of the side at which it is, and of the one across from it while the phone lies. */
  notch?: number
  /** A phone or tablet in the hand, real or simulated, not a window on a desktop. */
  inHand: boolean
}

const SIMULATED: Record<string, Model> = {
  android: {
    system: 'Android',
    osVersion: '14',
    brand: 'Android',
    model: 'Android',
    statusBar: 30,
    notch: 0,
    inHand: true,
  },
  iphone: { system: 'iOS', osVersion: '17.5', brand: 'Apple', model: 'iPhone', statusBar: 47, notch: 47, inHand: true },
  ipad: { system: 'iOS', osVersion: '17.5', brand: 'Apple', model: 'iPad', statusBar: 24, notch: 0, inHand: true },
}

export const simulated = () => (bench.device ? SIMULATED[bench.device] : undefined)

let known: Model | undefined

/** What phone this is; it stays the same while the app runs. */
export const model = () => (known ??= simulated() ?? modelOf(navigator))

export function modelOf({ userAgent, maxTouchPoints }: Pick<Navigator, 'userAgent' | 'maxTouchPoints'>): Model {
  // an iPad names itself a Mac, but no Mac has touch points
  const apple = /iPhone|iPad/.exec(userAgent)?.[0] ?? (/Macintosh/.test(userAgent) && maxTouchPoints > 1 && 'iPad')
  if (apple) {
    const version = /OS (\d+(?:_\d+)*) like/.exec(userAgent)?.[1] ?? /Version\/([\d.]+)/.exec(userAgent)?.[1] ?? ''
    return { system: 'iOS', osVersion: version.replaceAll('_', '.'), brand: 'Apple', model: apple, inHand: true }
  }
  const [, osVersion, name] = /Android ([\d.]+)(?:; ([^;)]+))?/.exec(userAgent) ?? []
  return {
    system: 'Android',
    osVersion: osVersion ?? '',
    brand: 'Android',
    model: name ?? 'Android',
    inHand: !!osVersion,
  }
}
