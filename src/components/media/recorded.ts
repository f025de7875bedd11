import { dialogs } from '@/phone'
import { uploadAs } from '@/services/capture'
import { uploading } from '@/ui'

/** Uploads what was just recorded and lies nowhere else. It is only lost when somebody says so. */
export async function uploadRecorded(path: string): Promise<{ url: string }> {
  try {
    return await uploading((calledOff) => uploadAs(path, undefined, calledOff))
  } catch (error) {
    const answer = await dialogs.modal({
      title: '上传失败',
      content: '放弃的话，刚录的就没有了。',
      confirmText: '重新上传',
      cancelText: '放弃',
    })
    if (answer === 'cancel') throw error
    return uploadRecorded(path)
  }
}
