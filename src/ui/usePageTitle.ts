import { ref, watchEffect } from 'vue'
import { onHide, onShow, onUnload, pages } from '@/phone'

/** Names the page in its bar, however late the name comes: the phone only knows the bar in front. */
export function usePageTitle(title: () => string | undefined) {
  const isInFront = ref(false)
  onShow(() => (isInFront.value = true))
  onHide(() => (isInFront.value = false))
  onUnload(() => (isInFront.value = false))
  watchEffect(() => {
    const text = title()
    if (text && isInFront.value) pages.setTitle(text)
  })
}
