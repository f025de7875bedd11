import { useRouter } from 'vue-router'
import { dialogs } from '@/phone'
import { useSaving } from '@/ui/useSaving'
import { publish, type Daily } from './publish'

/** 出题 and 二维码: `ask` gives the question on the screen, or nothing when something is still missing. */
export function usePublishing(ask: () => Daily | undefined) {
  const router = useRouter()
  let shareUrl = ''

  const save = useSaving({
    async write(_draft, daily: Daily) {
      const published = await publish(daily)
      shareUrl = published.data ?? shareUrl
      return published
    },
    done: '',
    failed: '出题失败，请重试',
  })
  async function publishShown() {
    const daily = ask()
    return daily && save(daily)
  }

  async function showmainView() {
    if (await publishShown()) void dialogs.modal({ content: '问卷已生成,点击二维码产查看二维码与连接' })
  }
  /** Of the question that was published last; without one it is this one. */
  async function showqcode() {
    if (shareUrl || (await publishShown())) await router.push({ name: 'qrcode', query: { urlstr: shareUrl } })
  }
  return { showmainView, showqcode }
}
