/** Whether a page may listen or film. Its check resolves when it may go ahead; otherwise the page stays where it is. */
import { APP_NAME } from '@/data/config'
import { device, dialogs, permissions } from '@/phone'
import { getPermissionAction, setPermissionAction, type Permission } from './history'
import { getAudioPermissionActive } from './soundEngine'

/** What a check rejects with when the phone will not ask again. Every other refusal carries no value. */
interface PermissionRefusal {
  authority: false
  hint: string
}
const refusal = (): PermissionRefusal => ({ authority: false, hint: '已拒绝' })

/** What the practice pages and tools explain. */
export const PRACTICE_HINT = `${APP_NAME}功能需要录音权限，请允许打开录音权限。`

/** These explain the need once the user has refused, and lead to the phone's settings when it no longer asks. */
export const getAudioAuthorityWithPermissionHint = (hint?: string) =>
  checkWithHint('RECORD_AUDIO', hint || '陪练功能需要录音权限，请允许打开录音权限。')
export const getCameraAuthorityWithPermissionHint = (hint?: string) =>
  checkWithHint('CAMERA', hint || '陪练功能需要相机权限，请允许打开相机权限。')

export const getAudioAuthority = () => check('RECORD_AUDIO')
export const getCameraAuthority = () => check('CAMERA')

/** Says what the microphone is for, unless the app may use it already; answers whether to go on. */
export const agreesToListen = async (content = '是使用AI陪练时需要使用麦克风') =>
  (await permissions.probe('record')) || (await dialogs.modal({ title: '提示', content })) === 'confirm'

const goSysSetPage = () => permissions.openSettings()

export const requestPermission = (names = ['android.permission.RECORD_AUDIO']) => permissions.request(names)

const isIos = () => device.info().osName === 'ios'

async function check(permission: Permission): Promise<void> {
  if (isIos()) {
    return checkOnIos(permission, async () => {
      throw refusal()
    })
  }
  const answer = await ask(permission)
  if (answer !== 'granted') throw answer === 'deniedAlways' ? refusal() : undefined
}

async function checkWithHint(permission: Permission, hint: string): Promise<void> {
  if (!isIos()) return checkOnAndroid(permission, hint)
  return checkOnIos(permission, async () => {
    if (await showPermissionHint(hint)) goSysSetPage()
    throw undefined
  })
}

async function checkOnIos(permission: Permission, denied: () => Promise<void>) {
  const state = await permissions.state(permission === 'CAMERA' ? 'CAMERA' : 'RECORD')
  if (state === 'denied') return denied()
  // the camera asks by itself when it opens
  if (state === 'authorized' || permission === 'CAMERA' || (await permissions.probe('record'))) return
  await getAudioPermissionActive()
}

async function checkOnAndroid(permission: Permission, hint: string) {
  const last = getPermissionAction(permission)
  if (last === 'has-denied' || last === 'has-denied-always') {
    if (!(await showPermissionHint(hint))) throw undefined
    setPermissionAction(permission, 'has-allowed-ui-dialog')
  }
  const answer = await ask(permission)
  if (answer === 'granted') return setPermissionAction(permission, 'has-allowed')
  if (answer !== 'deniedAlways') setPermissionAction(permission, 'has-denied')
  else if (last !== 'has-denied-always' && last !== 'has-allowed-ui-dialog') {
    setPermissionAction(permission, 'has-denied-always')
  } else {
    goSysSetPage()
    throw refusal()
  }
  throw undefined
}

/** In which of the phone's lists the permission comes back; in none when the question failed. */
async function ask(permission: Permission) {
  const name = `android.permission.${permission}`
  try {
    const answer = await requestPermission([name])
    return (['granted', 'deniedPresent', 'deniedAlways'] as const).find((list) => answer[list].includes(name))
  } catch (error) {
    console.error('申请权限错误：', error)
  }
}

const showPermissionHint = async (content: string) =>
  (await dialogs.modal({ title: '提示', content, confirmText: '去授权', cancelText: '取消' })) === 'confirm'
