import { computed, ref, shallowRef } from 'vue'
import { byStart, isHeld, restOf, type Slot } from '@/data/lessons'
import { getLessonByLessonId } from '@/services/camps'
import { cancelSlot } from './cancelSlot'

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

  /** Takes a slot back. When somebody was quicker, the week shows it as booked. */
  async function remove(slot: Slot, question: string) {
    if (await cancelSlot(slot, isHeld(slot), question)) return drop(slot)
    const { data: now } = isHeld(slot) ? {} : await getLessonByLessonId(slot.objectId)
    if (now) slots.value = slots.value.map((one) => (one.objectId === now.objectId ? now : one))
  }
  return { slots, days, day, ofDay, drop, remove }
}
