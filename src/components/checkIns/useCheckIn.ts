import { nextTick, reactive, ref, type Ref } from 'vue'
import { pages } from '@/phone'
import { useSaving } from '@/ui'
import { sendCheckIn, useDraft, type CheckIn, type Draft } from './checkIn'

interface Writing {
  taskId: () => string
  /** The check-ins that the page shows, the newest first. Each is reactive. */
  shown: Ref<CheckIn[]>
  ready?: (form: Draft) => boolean
  busy?: string
}

/** What `CheckInSheet` asks for and sends. */
export function useCheckIn({ taskId, shown, ready = () => true, busy = '' }: Writing) {
  const { form, clear, resume } = useDraft(taskId)
  const isWriting = ref(false)

  function write() {
    resume(shown.value)
    isWriting.value = true
  }
  const send = useSaving({
    ready: () => ready(form.value),
    write: () => sendCheckIn(form.value, taskId()),
    busy,
    async done(sent) {
      shown.value = [reactive(sent), ...shown.value.filter(({ objectId }) => objectId !== sent.objectId)]
      isWriting.value = false
      clear()
      // the sheet gives the focus back as it goes, which ends any scrolling
      await nextTick()
      pages.scrollToTop(300)
      return '打卡成功'
    },
    failed: '网络错误，请重试',
  })
  return { form, isWriting, write, send }
}
