import type { VideoRoom } from '../plugins/contract'

export interface MessengerUser {
  openId: string
  unionId?: string
  nickName: string
  avatarUrl: string
  gender: number
  city: string
  province: string
  country: string
  /** Proves it to the makers' server. */
  token?: string
}

/** A chat, the timeline. */
export type Scene = 'WXSceneSession' | 'WXSceneTimeline'

export type Shared =
  | { type: 'image'; pictures: string[] }
  | { type: 'web'; href: string; title: string; summary: string; imageUrl: string }

/**
 * The messenger, an app of its own. Each call settles when the user comes back: without having done it, it rejects with
 * `cancelled`. On a phone without the messenger it rejects with `missing`.
 */
export interface Messenger {
  signIn(): Promise<void>
  /** Who has signed in: call `signIn` first. */
  userInfo(): Promise<MessengerUser>
  /** For sharing; empty when the messenger is not installed. */
  services(): Promise<{ id: 'weixin' }[]>
  share(what: Shared, scene: Scene): Promise<void>
  payProviders(): Promise<'wxpay'[]>
  /**
   * `orderInfo` is the pay service's answer, unchanged. That service settles a paid order, not the phone: read the order
   * to know.
   */
  pay(provider: 'wxpay', orderInfo: unknown): Promise<void>
}

/** What the phone hands to the page that stands for the messenger or the video room, once that page has said 'ready'. */
export type OutsideTask =
  | { task: 'signIn' }
  | { task: 'share'; what: Shared; scene: Scene; pictures: Blob[] }
  | { task: 'pay'; orderInfo: unknown }
  | { task: 'room'; method: keyof VideoRoom; params: object }

/** The messenger answers once. Unless `ok`, nothing was done, and it has told the user why. */
export interface OutsideAnswer {
  ok: boolean
  user?: MessengerUser
  /** The video room answers with each of these: left, full, failed to load. Before, "0" says that somebody is inside. */
  index?: '0' | '1' | '2' | '3'
}
