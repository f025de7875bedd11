import { setAhead } from '@/data/clock'
import { storage } from '@/phone'
import { httpAjax } from './request'

/**
 * Asks the server what time it is, and answers whether it has said so. Otherwise its last answer holds, in web views and at
 * the next start, too, or else the phone's own clock.
 */
export async function askTime(): Promise<boolean> {
  const asked = Date.now()
  const told = await httpAjax<{ timestamp?: number }>('timestamp', 'GET').catch(() => undefined)
  if (told?.timestamp) {
    // it was told halfway between
    const ahead = told.timestamp * 1000 - (asked + Date.now()) / 2
    setAhead(ahead)
    storage.set('CLOCK_AHEAD', String(ahead))
  }
  return !!told?.timestamp
}
