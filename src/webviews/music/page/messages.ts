/*
 * Passes messages to the shared toast and loading layers, in a turned variant while the root
 * element carries `data-turned`. That is asked at each call, so a turn in between is noticed.
 */
import { $loading, $toast } from '@/webviews/shared/page/messages'

/** Messages lie as the page does. */
const isTurned = () => document.documentElement.dataset.turned !== undefined

export const showToast = (text: string, ms?: number) => $toast(text, isTurned() ? 'transform-center' : 'center', ms)
export const showLoading = (text: string) => $loading.open(text, isTurned() ? 'transform-90' : undefined)
export const hideLoading = () => $loading.close()
