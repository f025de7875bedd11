import { IS_DEBUG_DATABASE, RESOURCE_HOSTS, TEST_DATABASE_CONFIG, WEB_HOST } from '@/data/config'
import { device } from '@/phone'

const ios = device.info().osName === 'ios'

/** The makers' resource host; it depends on the phone's system and stays for the run. */
export const BASE_URL = ios ? RESOURCE_HOSTS.ios : RESOURCE_HOSTS.android
export const APP_CONFIG = { httpBase: `${BASE_URL}/tolvProxy/` }

/** What a relative path of the backend is appended to. */
export const backendBase = IS_DEBUG_DATABASE ? TEST_DATABASE_CONFIG.httpBase : APP_CONFIG.httpBase

function hostOf(address: string) {
  try {
    return new URL(address).host
  } catch {
    return ''
  }
}
const ownHosts = [BASE_URL, WEB_HOST].map(hostOf)

/** Whether the makers' own servers answer there; nobody else may see the session token. */
export const isOwnAddress = (address: string) => ownHosts.includes(hostOf(address))
