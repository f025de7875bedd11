import { formatNumber } from '@/data/dates'

/** 62 is 1:02. */
export function clock(seconds: number): string {
  const whole = Math.round(seconds)
  return `${Math.floor(whole / 60)}:${formatNumber(whole % 60)}`
}
