import { DOWNLOAD_URL } from '@/data/config'
import { device, dialogs, links } from '@/phone'
import type { AppUpdate } from '@/services/start'

const PACKAGE = 'com.MIRK.tolvPractice'

let asking: Promise<void> | undefined

/** Offers the new version, once at a time: a countdown that ends meanwhile has nothing to add. */
export const checkVersionToLoadUpdate = (update: AppUpdate) =>
  (asking ??= offer(update).finally(() => (asking = undefined)))

async function offer({ strongUpDate }: AppUpdate) {
  try {
    const answer = await dialogs.modal({
      title: '版本更新',
      content: strongUpDate ? '重要版本发布，请立即进行新版本下载？' : '有新的版本发布，是否立即进行新版本下载？',
      confirmText: '立即更新',
      cancelText: '取消',
    })
    const isApple = device.info().system === 'iOS'
    if (answer === 'confirm') await links.open(isApple ? DOWNLOAD_URL : `${DOWNLOAD_URL}?pkgname=${PACKAGE}`)
  } catch {
    dialogs.toast('取消更新')
  }
}
