/*
 * Copies text and opens web pages through the window of the calling document, and turns what the
 * browser refuses into phone errors. An address must pass `webAddress` before it is opened.
 */
import { bench } from '../bench'
import { phoneError } from '../error'
import type { Scope } from '../scope'
import { webAddress } from './address'
import type { Links } from './contract'

const MESSENGER = 'com.tencent.mm'

// the calling document's own window: it has the tap and the focus that the browser asks for
export const linksFor = ({ window }: Scope): Links => ({
  async copy(text) {
    try {
      await window.navigator.clipboard.writeText(text)
    } catch (error) {
      throw phoneError('refused', String(error))
    }
  },
  async open(address, packageName) {
    const page = webAddress(address)
    if (packageName || !page) throw phoneError('missing', `No app for ${address}`)
    const opened = window.open(page, '_blank')
    if (!opened) throw phoneError('refused', 'The browser opens new pages only from a tap')
    // Cut afterwards, because `window.open` with `noopener` answers null even on success, which
    // would look like a refusal above.
    opened.opener = null
  },
  isInstalled: (app) => app.package === MESSENGER && bench.messenger !== 'off',
})
