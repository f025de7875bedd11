import { setAhead } from '@/data/clock'
import { httpAjax } from './request'

/** Asks the server what time it is. Without an answer the last one holds, or else the phone's own clock. */
export async function askTime() {
  const asked = Date.now()
  const told = await httpAjax<{ timestamp?: number }>('timestamp', 'GET').catch(() => undefined)
  // it was told halfway between
  if (told?.timestamp) setAhead(told.timestamp * 1000 - (asked + Date.now()) / 2)
}
