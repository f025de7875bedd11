import type { CourseDay } from '@/data/backend'
import { byStart, isTemplate } from '@/data/lessons'
import { deepClone } from '@/data/values'

/** Templates of a week begin with Monday, which is 1. */
export const WEEK_DAYS = ['一', '二', '三', '四', '五', '六', '日'].map((name, i) => [i + 1, name] as const)

export const emptyTemplate = (): CourseDay[] => WEEK_DAYS.map(([weekDay]) => ({ weekDay, list: [] }))

/** A slot for one person on each of the days. Nothing is said against a start that a day has already. */
export const withSlot = (template: CourseDay[], lessonStartTime: string, weekDays: number[]): CourseDay[] =>
  template.map(({ weekDay, list }) =>
    weekDays.includes(weekDay)
      ? { weekDay, list: [...list, { lessonStartTime, volume: 1 }].sort(byStart) }
      : { weekDay, list },
  )

/** A copy of what was published last, or the template as it is when there is none. */
export const lastOr = (template: CourseDay[], last?: CourseDay[]) => (isTemplate(last) ? deepClone(last) : template)
