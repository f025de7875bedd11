import { setAhead } from '@/data/clock'
import { httpAjax } from './request'

/**
 * Asks the server what time it is, and answers whether it has said so. Otherwise its last answer holds, or else the phone's
 * own clock.
 */
export async function askTime(): Promise<boolean> {
  const asked = Date.now()
  const told = await httpAjax<{ timestamp?: number }>('timestamp', 'GET').catch(() => undefined)
  // it was told halfway between
  if (told?.timestamp) setAhead(told.timestamp * 1000 - (asked + Date.now()) / 2)
  return !!told?.timestamp
}
