import { bench } from '../bench'

/** In pixels, clockwise from above. */
export type Sides = [top: number, right: number, bottom: number, left: number]

export interface Model {
  system: 'iOS' | 'Android'
  osVersion: string
  brand: string
  model: string
  /** Height of the status bar where the browser can't tell. */
  statusBar?: number
  /** What notch and home bar cover where the browser can't tell: of the phone upright, and lying. */
  covered?: [upright: Sides, lying: Sides]
  /** A phone or tablet in the hand, real or simulated, not a window on a desktop. */
  inHand: boolean
}

const NOTHING: Sides = [0, 0, 0, 0]
const IPAD: Sides = [24, 0, 20, 0]
const APPLE = { system: 'iOS', osVersion: '17.5', brand: 'Apple', inHand: true } as const

const SIMULATED: Record<string, Model> = {
  android: {
    system: 'Android',
    osVersion: '14',
    brand: 'Android',
    model: 'Android',
    statusBar: 30,
    covered: [NOTHING, NOTHING],
    inHand: true,
  },
  iphone: {
    ...APPLE,
    model: 'iPhone',
    covered: [
      [47, 0, 34, 0],
      [0, 47, 21, 47],
    ],
  },
  ipad: { ...APPLE, model: 'iPad', covered: [IPAD, IPAD] },
}

export const simulated = () => (bench.device ? SIMULATED[bench.device] : undefined)

/** Pages are laid out by it, so a phone that unfolds to that width counts as one. */
export const isTabletOf = (model: string, width: number) => model.includes('iPad') || width > 512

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
