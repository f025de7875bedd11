import { computed, ref, shallowRef } from 'vue'
import { byStart, restOf, type Slot } from '@/data/lessons'

/** What a teacher has in a week, day by day from today on. One day is chosen. */
export function useWeekDays(week: () => string[]) {
  const slots = shallowRef<Slot[]>([])
  const wanted = ref('')
  const days = computed(() => week().filter((day) => day >= restOf(week()).start))
  const day = computed({
    get: () => (days.value.includes(wanted.value) ? wanted.value : (days.value[0] ?? wanted.value)),
    set: (chosen) => (wanted.value = chosen),
  })
  const ofDay = computed(() => slots.value.filter(({ lessonDate }) => lessonDate === day.value).sort(byStart))
  const drop = (gone: { objectId: string }) =>
    (slots.value = slots.value.filter(({ objectId }) => objectId !== gone.objectId))
  return { slots, days, day, ofDay, drop }
}
