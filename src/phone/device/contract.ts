export interface DeviceInfo {
  deviceId: string
  system: 'iOS' | 'Android'
  osName: 'ios' | 'android'
  osVersion: string
  brand: string
  model: string
  screenWidth: number
  screenHeight: number
  windowWidth: number
  windowHeight: number
  statusBarHeight: number
  pixelRatio: number
  appVersion: string
  appVersionCode: number
}
export interface Device {
  info(): DeviceInfo
  askInfo(): Promise<DeviceInfo> // never fails; answers after onLaunch has run
  lockOrientation(to: 'portrait-primary' | 'landscape-primary'): void
  unlockOrientation(): void
  setFullScreen(on: boolean): void
  keepAwake(on: boolean): void
  hideKeyboard(): void
}
