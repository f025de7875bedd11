import { useRouter } from 'vue-router'
import { dialogs } from '@/phone'
import { useSaving } from '@/ui/useSaving'
import { publish, type Daily } from './publish'

/** 出题 and 二维码: `ask` gives the question on the screen, or nothing when something is still missing. */
export function usePublishing(ask: () => Daily | undefined) {
  const router = useRouter()
  /** To what was published here. */
  const links = new Map<string, string>()
  const linkTo = ({ row }: Daily) => links.get(JSON.stringify(row))

  const save = useSaving({
    async write(_draft, daily: Daily) {
      const published = await publish(daily)
      if (published.data) links.set(JSON.stringify(daily.row), published.data)
      return published
    },
    done: '',
    failed: '出题失败，请重试',
  })
  const openCode = (daily: Daily) => router.push({ name: 'qrcode', query: { urlstr: linkTo(daily) } })

  async function showmainView() {
    const daily = ask()
    if (!daily || !(await save(daily))) return
    const content = '问卷已生成,点击二维码查看二维码与连接'
    if ((await dialogs.modal({ content, confirmText: '二维码' })) === 'confirm') await openCode(daily)
  }
  /** Of the question on the screen, which is published for it if it wasn't before. */
  async function showqcode() {
    const daily = ask()
    if (daily && (linkTo(daily) || (await save(daily)))) await openCode(daily)
  }
  return { showmainView, showqcode }
}
