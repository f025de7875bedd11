import type { Page } from '@playwright/test'
import type { SharedPhone } from '../src/phone/phone'

declare global {
  /** As `start` leaves them in the app's document. */
  var phone: SharedPhone
  var log: unknown[]
}

// a page that opens nothing by itself
const PAGE = 'pages/test/test'

/** Opens the app, with a web-view app of one script, which finds its phone as `phone` and itself as `view`. */
export async function start(page: Page, script = '', query = '') {
  await page.route('**/hybrid/html/pages/tuner/index.html*', (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `<!doctype html><h1>Tuner</h1><button>Tap</button><script type="module">
        const { phone, view } = parent.phoneHost.connect(window)
        ${script}
      </script>`,
    }),
  )
  await page.goto(`/${query}#/${PAGE}`)
  await page.locator(`[data-route="${PAGE}"]`).waitFor()
  await page.evaluate(() => {
    const { phone } = window.phoneHost!.connect(window)
    Object.assign(window, { phone, log: [] })
  })
}

/** What was put into the app's `log`. */
export const logged = (page: Page) => page.evaluate(() => log)
