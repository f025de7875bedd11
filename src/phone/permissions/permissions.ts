import { bench } from '../bench'
import { getUserMedia } from '../media/userMedia'
import type { Scope } from '../scope'
import { tapped } from '../tapped'
import type { Permissions } from './contract'

type Device = 'microphone' | 'camera'

const DEVICES: Record<string, Device | undefined> = {
  'android.permission.RECORD_AUDIO': 'microphone',
  'android.permission.CAMERA': 'camera',
}

export const permissionsFor = (scope: Scope): Permissions => ({
  state: async (what) => (what === 'ALBUM' ? 'authorized' : stateOf(what === 'RECORD' ? 'microphone' : 'camera')),
  probe: async () => (await stateOf('microphone')) === 'authorized',
  async request(names) {
    const answer = { granted: [] as string[], deniedPresent: [] as string[], deniedAlways: [] as string[] }
    for (const name of names) {
      const device = DEVICES[name]
      answer[device ? await ask(device) : 'granted'].push(name) // a browser needs no leave for anything else
    }
    return answer
  },
  openSettings: () => tapped(import('./sheet'), ({ showSettings }) => showSettings(scope)),
})

async function stateOf(device: Device) {
  if (device === 'microphone' && bench.microphone) return 'authorized'
  try {
    const { state } = await navigator.permissions.query({ name: device as PermissionName })
    return state === 'prompt' ? 'undetermined' : state === 'granted' ? 'authorized' : 'denied'
  } catch {
    return 'undetermined' // this browser doesn't tell
  }
}

async function ask(device: Device) {
  if ((await stateOf(device)) === 'authorized') return 'granted'
  try {
    const stream = await getUserMedia({ [device === 'camera' ? 'video' : 'audio']: true })
    for (const track of stream.getTracks()) track.stop()
    return 'granted'
  } catch (error) {
    // most computers have no camera, which is no refusal
    if (device === 'camera' && (error as Error).name === 'NotFoundError') return 'granted'
    return (await stateOf(device)) === 'denied' ? 'deniedAlways' : 'deniedPresent'
  }
}
