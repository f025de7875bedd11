export interface DeviceInfo {
  /** Random, kept with the phone. */
  deviceId: string
  /** The system in the two spellings that pages compare with. */
  system: 'iOS' | 'Android'
  osName: 'ios' | 'android'
  osVersion: string
  brand: string
  /** Contains "iPad" or "iPhone" on those devices. */
  model: string
  /** Stays the same while the app runs, even when a desktop's window changes its width. */
  isTablet: boolean
  /** The phone held upright. */
  screenWidth: number
  screenHeight: number
  /** The calling document's window as it is now. */
  windowWidth: number
  windowHeight: number
  /**
   * Also while the bar is hidden. The style variable `--status-bar` is what it covers at the moment; `--inset-top`,
   * `-right`, `-bottom` and `-left` are what notch and home bar cover of the screen as it is shown.
   */
  statusBarHeight: number
  pixelRatio: number
  /** Its owner has asked for less motion: nothing moves by itself. */
  lessMotion: boolean
  appVersion: string
  appVersionCode: number
}

export interface Device {
  info(): DeviceInfo
  /** Never fails; answers after `onLaunch` has run. */
  askInfo(): Promise<DeviceInfo>
  /** Like the calls below it never fails, and a web view may use it too. Tablets aren't kept upright. */
  lockOrientation(to: 'portrait-primary' | 'landscape-primary'): void
  unlockOrientation(): void
  setFullScreen(on: boolean): void
  /** Until the calling document turns it off or ends. */
  keepAwake(on: boolean): void
  hideKeyboard(): void
}
