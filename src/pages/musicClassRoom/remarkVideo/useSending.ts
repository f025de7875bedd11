import type { Ref } from 'vue'
import type { Remark } from '@/data/backend'
import { formatDateTime } from '@/data/dates'
import { dialogs, pages } from '@/phone'
import { submitCommitForAnswer } from '@/services/camps'
import { me } from '@/services/currentUser'
import { covered, useOnce } from '@/ui'

/** Sends the whole remark and leaves the page, on which everything stays as long as that fails. */
export function useSending(
  answerId: string,
  entries: Readonly<Ref<Remark['text']>>,
  uploadNotes: () => Promise<{ url: string; time: number }[]>,
) {
  async function submit() {
    const value = { text: entries.value, audio: await uploadNotes() }
    const { objectId, nickName } = me()
    const from = { objectId, name: nickName }
    return submitCommitForAnswer({ type: 'hybrid-for-video', value, time: formatDateTime(new Date()), from }, answerId)
  }
  const send = useOnce(async () => {
    if ((await dialogs.modal({ title: '提示', content: '是否确认发送评论' })) !== 'confirm') return
    const sent = await covered(submit, '').catch((error) => void console.error('no remark sent:', error))
    if (sent?.code !== '0000') return dialogs.toast('评论失败')
    dialogs.toast('评论成功')
    await pages.back()
  })
  return { send }
}
