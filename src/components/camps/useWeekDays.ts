import { computed, ref, shallowRef } from 'vue'
import { formatDate } from '@/data/dates'
import type { Row } from '@/data/rows'

export type Slot = Row<'appointmentLesson', 'course' | 'camp.creater'>

const byStart = (a: Slot, b: Slot) => (a.lessonStartTime < b.lessonStartTime ? -1 : 1)

/** What a teacher has in a week, day by day from today on. One day is chosen. */
export function useWeekDays(week: () => string[]) {
  const slots = shallowRef<Slot[]>([])
  const wanted = ref('')
  const days = computed(() => {
    const today = formatDate(new Date())
    return week().filter((day) => day >= today)
  })
  const day = computed({
    get: () => (days.value.includes(wanted.value) ? wanted.value : (days.value[0] ?? wanted.value)),
    set: (chosen) => (wanted.value = chosen),
  })
  const ofDay = computed(() => slots.value.filter(({ lessonDate }) => lessonDate === day.value).sort(byStart))
  const drop = (gone: Slot) => (slots.value = slots.value.filter(({ objectId }) => objectId !== gone.objectId))
  return { slots, days, day, ofDay, drop }
}
