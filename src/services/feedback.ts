import { worked } from '@/data/worked'
import { dialogs, links } from '@/phone'

export const Toast = (icon: 'none' | 'success' | 'error', title: string) => dialogs.toast(title, { icon })

export function alert(value: unknown) {
  const text = typeof value === 'object' ? JSON.stringify(value) : String(value)
  console.info(text)
  dialogs.toast(text, { icon: 'success', ms: 2000 })
}

/** No tap gets through until `hideLoad`. */
export const showLoad = (title = '加载中') => dialogs.showLoading(title, { mask: true })
export const hideLoad = () => dialogs.hideLoading()

/** Whether the text is on the clipboard now. Call it straight from the tap: behind a slow `await` iOS refuses. */
export const copy2Paste = (text: string) => worked(links.copy(text))
