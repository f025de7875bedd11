import { errorJSON } from '@/data/values'
import { worked } from '@/data/worked'
import { dialogs, files, media } from '@/phone'

const showNativeAlert = (content: string) => dialogs.modal({ title: '通知', content, showCancel: false })

/** Shows developers where the folders lie, and writes a file to try one. */
export async function fileSystemInfo(): Promise<void> {
  try {
    const tags = ['PUBLIC_DOWNLOADS', 'PRIVATE_DOC', 'PRIVATE_WWW', 'PUBLIC_DOCUMENTS'] as const
    const roots = await Promise.all(tags.map(files.root))
    const labels = ['downloads', 'doc', 'private_www', 'documents']
    await showNativeAlert(labels.map((label, i) => `file ${label}: ${roots[i]!.path}`).join('\n'))

    const { name, fullPath } = roots[3]!
    await showNativeAlert(`name: ${name}\nfullPath: ${fullPath}`)

    const path = `${fullPath}config_system_switchs.txt`
    const old = (await files.find(path)) ? await files.readText(path) : ''
    await files.write(path, `${old}new file`)
    await showNativeAlert(`写入文件成功：${path}`)
  } catch (error) {
    console.error('fileSystemInfo: ', errorJSON(error))
  }
}

/** Takes a picture and saves it to the album. */
export async function saveCapture(): Promise<void> {
  const picture = await media.takePicture().catch(() => '')
  if (!picture) return void showNativeAlert('保存图片临时路径失败')
  const saved = await worked(media.saveToAlbum(picture))
  if (saved) dialogs.toast('图片保存成功', { icon: 'none', ms: 2200 })
}
