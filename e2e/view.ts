import type { Page } from '@playwright/test'
import type { SharedPhone } from '../src/phone/phone'
import type { PageParams } from '../src/phone/storage/keys'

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

/** Puts one of the server's scores on the phone. */
export const putScore = (page: Page, id: string) =>
  page.evaluate(async (id) => {
    const answer = await fetch(`/scores/cloudMusicXML/${id}.d`)
    await phone.files.write(`_documents/cloudMusicXML/${id}.d`, await answer.text())
  }, id)

/** The score page over the app, with a score that is on the phone. */
export async function openScore(page: Page, id: string, more: Partial<PageParams> = {}) {
  await page.evaluate(
    ([id, more]) => {
      phone.storage.set('LOAD_MUSIC_PARAMS', {
        musicId: id,
        musicScoreId: id,
        musicScoreName: 'C大调音阶',
        musicInstrument: 'Flute',
        musicScorePath: `/_documents/cloudMusicXML/${id}.d`,
        musicScoreLocal: true,
        objectId: '',
        pageType: 'DETECT',
        deviceType: 'phone',
        ...more,
      })
      phone.webviews.create('music', 'MUSIC_WEBVIEW').show()
    },
    [id, more] as const,
  )
  return page.frameLocator('#MUSIC_WEBVIEW')
}

/** What was put into the app's `log`. */
export const logged = (page: Page) => page.evaluate(() => log)
