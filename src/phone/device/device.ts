import { ownName } from '../bench'
import type { Scope } from '../scope'
import type { PhoneSettings } from '../settings'
import { keepAwake } from './awake'
import type { Device, DeviceInfo } from './contract'
import { model } from './model'
import { dress, isTablet, lockOrientation, screenSize, setFullScreen, statusBarHeight } from './screen'

export const deviceFor = (scope: Scope, { appVersion, appVersionCode }: PhoneSettings): Device => {
  dress(scope)
  const info = (): DeviceInfo => {
    const { system, osVersion, brand, model: name } = model()
    const [screenWidth, screenHeight] = screenSize()
    return {
      deviceId: deviceId(),
      system,
      osName: system === 'iOS' ? 'ios' : 'android',
      osVersion,
      brand,
      model: name,
      isTablet: isTablet(),
      screenWidth,
      screenHeight,
      windowWidth: scope.window.innerWidth,
      windowHeight: scope.window.innerHeight,
      statusBarHeight: statusBarHeight(),
      pixelRatio: devicePixelRatio,
      lessMotion: matchMedia('(prefers-reduced-motion: reduce)').matches,
      appVersion,
      appVersionCode,
    }
  }
  return {
    info,
    // the app launches in one turn, so the next one comes after `onLaunch`
    askInfo: () => new Promise((answer) => setTimeout(() => answer(info()))),
    lockOrientation,
    unlockOrientation: () => lockOrientation(),
    setFullScreen,
    keepAwake: (on) => keepAwake(scope, on),
    hideKeyboard,
  }
}

function deviceId() {
  const key = ownName('deviceId')
  const id = localStorage.getItem(key) ?? crypto.randomUUID()
  localStorage.setItem(key, id)
  return id
}

function hideKeyboard() {
  let field = document.activeElement
  while (field instanceof HTMLIFrameElement && field.contentDocument) field = field.contentDocument.activeElement
  ;(field as HTMLElement | null)?.blur()
}
