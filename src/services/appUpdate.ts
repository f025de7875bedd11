import type { VersionRecord } from '@/data/catalogue/version'
import { APP_STORE_URL, MUSIC_BASE_URL, WEB_STORE_URL } from '@/data/config'
import { device, dialogs, links } from '@/phone'
import { answer, fetchFresh } from './request'

const PACKAGE = 'com.MIRK.tolvPractice'
const MARKET = `market://details?id=${PACKAGE}`
const STORES = ['com.huawei.appmarket', 'com.tencent.android.qqdownloader']

const onWeb = () => links.open(`${WEB_STORE_URL}?id=${PACKAGE}`)

/** Opens the app's page in a store of the phone, on an iPhone else on the web; rejects when there is none. */
export async function openStore() {
  if (device.info().osName === 'ios') return links.open(APP_STORE_URL).catch(onWeb)
  const [first, second] = STORES
  return links.open(MARKET, first).catch(() => links.open(MARKET, second))
}

/** Parts are compared as numbers, each written with three digits. */
const comparable = (version: string) =>
  version
    .split('.')
    .map((part) => String(Number(part)).padStart(3, '0'))
    .join('.')
export const isNewer = (latest: string, installed: string) => comparable(latest) > comparable(installed)

/** Whether the store has a newer version. */
export const isNeedUpateApp = () =>
  answer(
    async () => {
      const { tolvConfigDataVer } = await fetchFresh<VersionRecord>(`${MUSIC_BASE_URL}/musicJSON/version.json`)
      const { osName, appVersion } = device.info()
      const { latestVersion } = osName === 'ios' ? tolvConfigDataVer.iOS : tolvConfigDataVer.android
      return { needUpate: isNewer(latestVersion, appVersion) }
    },
    '9999',
    '9999',
  )

export async function checkUpdate() {
  const found = await isNeedUpateApp()
  if (found.code !== '0000') return dialogs.toast('网络错误请重试')
  if (!found.data.needUpate) return dialogs.toast('当前已是最新版本')
  const choice = await dialogs.modal({
    title: '版本更新',
    content: '即将进入应用商店，更新最新版本APP。',
    confirmText: '立即更新',
    cancelText: '取消',
  })
  if (choice !== 'confirm') return
  await openStore()
    .catch(onWeb)
    .catch((error) => console.error('no store:', error))
}
