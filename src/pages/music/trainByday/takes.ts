import type { Take } from '@/practice'

/** The latest first. */
export function newestOfEachMode(takes: Take[]): Take[] {
  const sorted = [...takes].sort((a, b) => (a.recordEndTime < b.recordEndTime ? 1 : -1))
  return sorted.filter(({ mode }, i) => sorted.findIndex((take) => take.mode === mode) === i)
}
