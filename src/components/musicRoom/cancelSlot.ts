import { dialogs } from '@/phone'
import { deleteAppointLessonByLessonId } from '@/services/camps'
import type { Slot } from './useWeekDays'

const title = '取消预约'
export const sayBooked = () =>
  dialogs.modal({ title, content: '此门课程有学生已经预约，请通知学生取消预约课程后重试。' })

/** Takes back a slot that nobody has booked; answers whether it is gone. */
export async function cancelSlot({ objectId }: Slot, isBooked: boolean, question: string) {
  const refuse = async () => {
    await sayBooked()
    return false
  }
  if (isBooked) return refuse()
  if ((await dialogs.modal({ title, content: question })) !== 'confirm') return false
  const { code } = await deleteAppointLessonByLessonId(objectId)
  // somebody has booked it since the list was read
  if (code === '0004') return refuse()
  if (code === '0000') dialogs.toast('取消预约课程成功', { ms: 2000 })
  return code === '0000'
}
