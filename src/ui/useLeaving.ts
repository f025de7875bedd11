import { ref, watchEffect } from 'vue'
import { dialogs, onBackPress, pages, view } from '@/phone'
import { useOnce } from './useOnce'

/** Whether a form differs from what `keep` found in it last. */
export function useChanged(form: object) {
  const textOf = () => JSON.stringify(form)
  const kept = ref(textOf())
  return { isChanged: () => textOf() !== kept.value, keep: () => void (kept.value = textOf()) }
}

/** Asks before a page, or a web view, is left with something `begun`. Answers how to leave it without a question. */
export function useLeaving(begun?: () => boolean) {
  const isDone = ref(false)
  function leave() {
    isDone.value = true
    return pages.back()
  }
  if (!begun) return leave

  const isLost = () => !isDone.value && begun()
  const ask = useOnce(async () => {
    const answer = await dialogs.modal({ title: '取消保存', content: '此页面的内容尚未保存，确认退出吗？' })
    if (answer === 'confirm') await leave()
  })
  onBackPress(() => {
    if (isLost()) void ask()
    return isLost()
  })
  watchEffect(() => void view.onBack(isLost() ? ask : undefined), { flush: 'sync' })
  return leave
}
