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
}
export type Scene = 'WXSceneSession' | 'WXSceneTimeline' // a chat, the timeline
export type Shared =
  | { type: 'image'; pictures: string[] }
  | { type: 'web'; href: string; title: string; summary: string; imageUrl: string }
export interface Messenger {
  signIn(): Promise<void>
  userInfo(): Promise<MessengerUser> // in this order
  services(): Promise<{ id: 'weixin' }[]> // for sharing; [] when not installed
  share(what: Shared, scene: Scene): Promise<void>
  payProviders(): Promise<'wxpay'[]>
  pay(provider: 'wxpay', orderInfo: unknown): Promise<void> // the pay service's answer, unchanged
}
// between the phone and the pages at messengerAddress and roomAddress, by postMessage
export type OutsideTask =
  | { task: 'signIn' }
  | { task: 'share'; what: Shared; scene: Scene; pictures: Blob[] }
  | { task: 'pay'; orderInfo: unknown }
  | { task: 'room'; method: keyof VideoRoom; params: object }
export interface OutsideAnswer {
  ok: boolean
  user?: MessengerUser
  index?: '1' | '2' | '3'
}
