import { ref } from 'vue'
import { storage } from '@/phone'
import { getTeachingProgressByDate } from '@/services/camps'

/** Whether the camp has a notice that is newer than the last one the user has seen. */
export function useNoticeDot(campId: () => string) {
  const show = ref(false)
  async function check() {
    const recent = await getTeachingProgressByDate(campId())
    const seen = storage.get('CAMP_NOTICE')?.find((notice) => notice.campId === campId())
    show.value = recent.code === '0000' && recent.data.date > (seen?.date ?? '')
  }
  return { show, check }
}
