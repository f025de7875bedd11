import { describe, expect, it, vi } from 'vitest'
import { device, storage, type DeviceInfo, type Permissions } from '@/phone'
import { fakePhone, type Faked } from '@/phone/fake'
import {
  agreesToListen,
  getAudioAuthority,
  getAudioAuthorityWithPermissionHint,
  getCameraAuthority,
  getCameraAuthorityWithPermissionHint,
} from '.'

const REFUSED_FOR_GOOD = { authority: false, hint: '已拒绝' }

type Answer = 'granted' | 'deniedPresent' | 'deniedAlways' | 'none' | 'error'
interface Script {
  permissions?: Faked<Permissions>
  system?: Partial<DeviceInfo>
  /** What the sound engine answers. */
  engine?: unknown
}

/** A phone whose user taps `button` in every explaining dialog. */
function phone(button: 'confirm' | 'cancel', { permissions, system, engine }: Script) {
  const info = { ...device.info(), ...system }
  const modal = vi.fn(async () => button)
  const openSettings = vi.fn()
  const tolvSoundEngine = {
    async setEventObserver(callbacks: Record<string, (text: string) => void>) {
      setTimeout(() => callbacks.SoundEngineAuthorityCallback!(JSON.stringify({ value: engine })))
    },
    GetMicphonePermission: async () => {},
  }
  fakePhone({
    device: { info: () => info },
    dialogs: { modal },
    permissions: { openSettings, ...permissions },
    plugins: { create: async () => tolvSoundEngine as never },
  })
  return { modal, openSettings }
}

const android = (answer: Answer): Script => ({
  permissions: {
    async request(names) {
      if (answer === 'error') throw new Error('no answer')
      return { granted: [], deniedPresent: [], deniedAlways: [], [answer]: names }
    },
  },
})

const outcome = (check: Promise<void>) =>
  check.then(
    () => 'resolves',
    (reason) => reason ?? 'rejects',
  )

describe('Android: the last outcome decides what the next check does', () => {
  it.each<[last: string, button: 'confirm' | 'cancel' | '', Answer, next: string, result: unknown]>([
    ['', '', 'granted', 'has-allowed', 'resolves'],
    ['has-allowed', '', 'deniedPresent', 'has-denied', 'rejects'],
    ['', '', 'deniedAlways', 'has-denied-always', 'rejects'],
    ['has-allowed-ui-dialog', '', 'granted', 'has-allowed', 'resolves'],
    ['has-allowed-ui-dialog', '', 'deniedAlways', 'has-allowed-ui-dialog', REFUSED_FOR_GOOD],
    ['has-denied', 'cancel', 'granted', 'has-denied', 'rejects'],
    ['has-denied', 'confirm', 'granted', 'has-allowed', 'resolves'],
    ['has-denied', 'confirm', 'deniedPresent', 'has-denied', 'rejects'],
    ['has-denied', 'confirm', 'deniedAlways', 'has-denied-always', 'rejects'],
    ['has-denied-always', 'cancel', 'granted', 'has-denied-always', 'rejects'],
    ['has-denied-always', 'confirm', 'granted', 'has-allowed', 'resolves'],
    ['has-denied-always', 'confirm', 'deniedPresent', 'has-denied', 'rejects'],
    ['has-denied-always', 'confirm', 'deniedAlways', 'has-allowed-ui-dialog', REFUSED_FOR_GOOD],
    ['has-denied-always', 'confirm', 'none', 'has-denied', 'rejects'],
    ['', '', 'error', 'has-denied', 'rejects'],
  ])('%j, dialog %j, system %s: %s', async (last, button, answer, next, result) => {
    vi.spyOn(console, 'error').mockImplementation(() => {})
    const { modal, openSettings } = phone(button || 'cancel', android(answer))
    const other = { CAMERA: 'has-denied' }
    storage.set('PERMISSION_ACTION_HISTORY', { ...other, RECORD_AUDIO: last })

    expect(await outcome(getAudioAuthorityWithPermissionHint(''))).toEqual(result)
    expect(storage.get('PERMISSION_ACTION_HISTORY')).toEqual({ ...other, RECORD_AUDIO: next })
    expect(modal).toHaveBeenCalledTimes(button ? 1 : 0)
    expect(openSettings).toHaveBeenCalledTimes(result === REFUSED_FOR_GOOD ? 1 : 0)
  })

  it.each<[Answer, unknown]>([
    ['granted', 'resolves'],
    ['deniedPresent', 'rejects'],
    ['deniedAlways', REFUSED_FOR_GOOD],
  ])('the plain checks remember nothing: %s', async (answer, result) => {
    phone('cancel', android(answer))
    expect(await outcome(getAudioAuthority())).toEqual(result)
    expect(await outcome(getCameraAuthority())).toEqual(result)
    expect(storage.get('PERMISSION_ACTION_HISTORY')).toBeNull()
  })
})

describe('iPhone and iPad', () => {
  const ios = (state: 'authorized' | 'denied' | 'undetermined', probe = false, engine?: unknown): Script => ({
    system: { osName: 'ios' },
    permissions: { state: async () => state, probe: async () => probe },
    engine,
  })

  it.each([
    ['authorized', ios('authorized'), 'resolves', 'resolves'],
    ['undecided, probe granted', ios('undetermined', true), 'resolves', 'resolves'],
    ['undecided, the engine is granted it', ios('undetermined', false, '1'), 'resolves', 'resolves'],
    ['undecided, the engine is refused', ios('undetermined', false, '0'), 'rejects', 'resolves'],
  ])('%s', async (_case, script, microphone, camera) => {
    phone('cancel', script)
    expect(await outcome(getAudioAuthorityWithPermissionHint())).toBe(microphone)
    expect(await outcome(getAudioAuthority())).toBe(microphone)
    expect(await outcome(getCameraAuthorityWithPermissionHint())).toBe(camera)
    expect(await outcome(getCameraAuthority())).toBe(camera)
  })

  it.each([
    ['confirm', 1],
    ['cancel', 0],
  ] as const)('switched off in the settings, the user taps %s', async (button, opened) => {
    const { openSettings } = phone(button, ios('denied'))
    expect(await outcome(getCameraAuthorityWithPermissionHint('需要相机'))).toBe('rejects')
    expect(openSettings).toHaveBeenCalledTimes(opened)
    expect(await outcome(getAudioAuthority())).toEqual(REFUSED_FOR_GOOD)
  })
})

it.each([
  ['is allowed: goes on unasked', true, 'cancel', true, 0],
  ['isn’t yet, and the user agrees', false, 'confirm', true, 1],
  ['isn’t yet, and the user would rather not', false, 'cancel', false, 1],
] as const)('the microphone %s', async (_case, isAllowed, button, goesOn, asked) => {
  const { modal } = phone(button, { permissions: { probe: async () => isAllowed } })
  expect(await agreesToListen()).toBe(goesOn)
  expect(modal).toHaveBeenCalledTimes(asked)
})
