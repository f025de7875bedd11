import { ref, type Ref } from 'vue'
import { useSaving } from '@/ui'
import { sendCheckIn, useDraft, type CheckIn, type Draft } from './checkIn'

interface Writing {
  taskId: () => string
  /** The check-ins that the page shows. */
  shown: Ref<CheckIn[]>
  ready?: (form: Draft) => boolean
  busy?: string
  /** Puts the new one among the others. */
  add: (sent: CheckIn, others: CheckIn[]) => void
}

/** What `CheckInSheet` asks for and sends. */
export function useCheckIn({ taskId, shown, ready = () => true, busy = '', add }: Writing) {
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
    done(sent) {
      add(
        sent,
        shown.value.filter(({ objectId }) => objectId !== sent.objectId),
      )
      isWriting.value = false
      clear()
    },
    failed: '网络错误，请重试',
  })
  return { form, isWriting, write, send }
}
