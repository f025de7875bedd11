import type { VersionRecord } from '@/data/catalogue/version'
import { MUSIC_BASE_URL } from '@/data/config'
import { device } from '@/phone'
import { isNewer } from '../appUpdate'
import { readJson, writeFile } from '../files'
import { fetchFresh } from '../request'
import type { Banner } from './banners'
import { soon } from './soon'
import type { StartTrace } from './trace'

export interface VersionFile extends VersionRecord {
  welcomeHint?: { version: string; hint: string }
  appStartBanner?: Banner[]
}

type Answer = Partial<VersionFile> | null

/** Asks for the version file of the score store. */
export const askVersion = () => soon(fetchFresh<Answer>(`${MUSIC_BASE_URL}/musicJSON/version.json`))

/** Keeps the version file that has come; an answer that is none leaves the copy from before. */
export async function keepVersion(answer: Answer, trace: StartTrace): Promise<VersionFile> {
  trace.netVersion = answer
  if (!answer?.tolvConfigDataVer || !answer.resourceList) return JSON.parse(await readJson('version'))
  await writeFile('musicJSON', 'version.json', JSON.stringify(answer))
  trace.writeVersionFlag = true
  return answer as VersionFile
}

/** Without the last part, which counts small changes. */
const large = (version: string) => version.split('.').slice(0, 2).join('.')

export interface AppUpdate {
  /** The app cannot be used without it. */
  strongUpDate: boolean
}

/** The newer version that is offered to this phone's system. One that changes more than its last part is compulsory. */
export function offeredUpdate({ tolvConfigDataVer }: VersionFile): AppUpdate | undefined {
  const { system, appVersion } = device.info()
  const offered = tolvConfigDataVer[system === 'iOS' ? 'iOS' : 'android']
  if (!isNewer(offered.version, appVersion)) return undefined
  return { strongUpDate: offered.strongUpDate || isNewer(large(offered.version), large(appVersion)) }
}
