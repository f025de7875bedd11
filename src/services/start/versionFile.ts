import type { VersionRecord } from '@/data/catalogue/version'
import { device } from '@/phone'
import { readJson, writeFile } from '../files'
import type { Banner } from './banners'
import { fetchStoreFile } from './fetchStoreFile'
import { soon } from './soon'
import type { StartTrace } from './trace'

export interface VersionFile extends VersionRecord {
  welcomeHint?: { version: string; hint: string }
  appStartBanner?: Banner[]
}

type Answer = Partial<VersionFile> | null

/** Asks for the version file of the score store. */
export const askVersion = () => soon(fetchStoreFile<Answer>('musicJSON/version.json'))

/** Keeps the version file that has come; an answer that is none leaves the copy from before. */
export async function keepVersion(answer: Answer, trace: StartTrace): Promise<VersionFile> {
  trace.netVersion = answer
  if (!answer?.tolvConfigDataVer || !answer.resourceList) return JSON.parse(await readJson('version'))
  await writeFile('musicJSON', 'version.json', JSON.stringify(answer))
  trace.writeVersionFlag = true
  return answer as VersionFile
}

const padded = (version: string) => version.split('.').map((part) => String(Number(part)).padStart(3, '0'))

export interface AppUpdate {
  /** The app cannot be used without it. */
  strongUpDate: boolean
}

/** The newer version that is offered to this phone's system. One that changes more than its last part is compulsory. */
export function offeredUpdate({ tolvConfigDataVer }: VersionFile): AppUpdate | undefined {
  const { system, appVersion } = device.info()
  const offered = tolvConfigDataVer[system === 'iOS' ? 'iOS' : 'android']
  const next = padded(offered.version)
  const running = padded(appVersion)
  if (next.join('.') <= running.join('.')) return undefined
  const isLarge = next.slice(0, 2).join('.') > running.slice(0, 2).join('.')
  return { strongUpDate: offered.strongUpDate || isLarge }
}
