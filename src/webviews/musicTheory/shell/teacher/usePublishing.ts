import { useRouter } from 'vue-router'
import { dialogs } from '@/phone'
import { useOnce } from '@/ui/useOnce'

/** 出题 and 二维码: `ask` publishes the question on the screen, or answers nothing when something is still missing. */
export function usePublishing(ask: () => Promise<string> | undefined) {
  const router = useRouter()
  let shareUrl = ''

  const showmainView = useOnce(async () => {
    const link = await ask()?.catch(console.error)
    if (!link) return
    shareUrl = link
    void dialogs.modal({ content: '问卷已生成,点击二维码产查看二维码与连接' })
  })

  /** Of the question that was published last; without one it is this one. */
  async function showqcode() {
    if (!shareUrl) await showmainView()
    if (shareUrl) await router.push({ name: 'qrcode', query: { urlstr: shareUrl } })
  }
  return { showmainView, showqcode }
}
