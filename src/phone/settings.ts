/** What the app tells its phone at the start. */
export interface PhoneSettings {
  appVersion: string
  appVersionCode: number
  /** The makers' web host, whose pages run in frames here. */
  webHost: string
  /** The pages that stand for the messenger and for the video room. */
  messengerAddress: string
  roomAddress: string
  /** Key and vector of the score cipher, 8 characters each. */
  scoreKey: string
  scoreIv: string
}
