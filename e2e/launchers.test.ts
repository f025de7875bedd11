import { expect, test, type Frame, type Page } from '@playwright/test'
import type * as webviews from '../src/services/webviews'
import type { PageParams, PracticeDetail } from '../src/phone/storage/keys'
import { openDatabase } from './app'
import { bundle, run } from './services'
import { logged, start } from './view'

declare global {
  var launchers: typeof webviews
}

// one worker: the bundle is made once
test.describe.configure({ mode: 'default' })

let script = ''
test.beforeAll(async () => {
  script = await bundle('webviews/index.ts', 'launchers')
})

/** The app with its launchers, and one script that stands for the page of a web-view app. */
async function open(page: Page, app: string, body: string): Promise<Frame> {
  await page.route(`**/hybrid/html/pages/${app}/index.html`, (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `<!doctype html><script type="module">
        const { phone, view } = parent.phoneHost.connect(window)
        ${body}
      </script>`,
    }),
  )
  await start(page)
  return run(page, script)
}

const piece = (musicScoreId: string): PageParams => ({
  musicScoreId,
  musicScoreName: '小星星',
  musicInstrument: 'Trombone',
  musicScorePath: '',
  musicScoreLocal: true,
  objectId: '',
  pageType: 'DETECT',
  deviceType: 'phone',
})

test('the score page opens once, closes itself, and opens afresh with the next piece', async ({ page }) => {
  const app = await open(
    page,
    'music',
    `const commonAPI = {}
    view.expose('commonAPI', commonAPI)
    view.expose('page', {
      leave() {
        parent.log.push(commonAPI)
        phone.storage.remove('LOAD_MUSIC_PARAMS')
        view.close()
      },
    })
    parent.log.push(phone.storage.get('LOAD_MUSIC_PARAMS').musicId)`,
  )
  await app.evaluate(
    ([first, second]) => {
      launchers.loadScore(first!)
      launchers.loadScore(second!)
      launchers.getMusicScoreWebview().onClose(() => (parent as typeof window).log.push('closed'))
    },
    [piece('Trombone-1'), piece('Trombone-2')],
  )
  await expect(page.locator('#MUSIC_WEBVIEW')).toHaveCount(1)
  await expect(page.locator('#MUSIC_WEBVIEW')).toBeVisible()
  expect(await page.evaluate(() => phone.storage.get('LOAD_MUSIC_PARAMS'))).toMatchObject({
    musicId: 'Trombone-2',
    musicScorePath: '/_documents/cloudMusicXML/Trombone-2.d',
    tonePath: '/_documents/tone/Trombone.tone',
    handPostionPath: '/_documents/musicHandPosition/TromboneHP.json',
  })

  await page.evaluate(() => phone.webviews.get('MUSIC_WEBVIEW')!.call('page.leave'))
  const firstLife = ['Trombone-2', { osType: 'android', screen: 'phone' }, 'closed']
  await expect.poll(() => logged(page)).toEqual(firstLife)
  expect(await page.evaluate(() => phone.storage.text('LOAD_MUSIC_PARAMS'))).toBeNull()

  await app.evaluate((next) => void launchers.loadScore(next), piece('Trombone-3'))
  await expect.poll(() => logged(page)).toEqual([...firstLife, 'Trombone-3'])
})

test('a hidden score page saves the runs that an earlier one could not', async ({ page }) => {
  const app = await open(
    page,
    'music',
    `view.expose('MainPageVue', {
      async manageSavePracticeHistory(mode) {
        parent.log.push(mode)
        for (const { musicId, startDateTime } of phone.storage.get('PRACTICE_DETAIL_CACHE')) {
          await phone.database.execute('tolvData', {
            sql: 'insert into TRAINLIST (objectId, id, startDateTime) values (?, ?, ?)',
            values: ['local_1', musicId, startDateTime],
          })
        }
      },
    })`,
  )
  await openDatabase(page)
  const cached = [{ musicId: 'Trombone-1', startDateTime: '2024-05-01 08:00:00' }] as PracticeDetail[]
  await page.evaluate((runs) => phone.storage.set('PRACTICE_DETAIL_CACHE', runs), cached)
  await app.evaluate(() => void launchers.uploadHistoryData())
  await expect(page.locator('#P-FIND-UPLOAD')).toHaveCount(1)
  await expect(page.locator('#P-FIND-UPLOAD')).toBeHidden()
  await expect(page.locator('#P-FIND-UPLOAD')).toHaveCount(0, { timeout: 10_000 })
  expect(await logged(page)).toEqual(['save-current'])
  const runs = await page.evaluate(() =>
    phone.database.select('tolvData', { sql: 'select id, startDateTime from TRAINLIST' }),
  )
  expect(runs).toEqual([{ id: 'Trombone-1', startDateTime: '2024-05-01 08:00:00' }])
})

test('a page that cannot be loaded says so, and leads back', async ({ page }) => {
  const app = await open(page, 'tuner', '')
  await page.route('**/hybrid/html/pages/noiseDetect/index.html', (route) => route.fulfill({ status: 404 }))
  await app.evaluate(() => launchers.toDetect())
  const view = page.frameLocator('#NOISE_DETECT_WEBVIEW')
  await expect(view.getByText('这个页面暂时打不开')).toBeVisible()
  await view.getByRole('button', { name: '返回' }).click()
  await expect(page.locator('#NOISE_DETECT_WEBVIEW')).toHaveCount(0)

  await page.route('**/hybrid/html/pages/metronome/index.html', (route) => route.abort())
  await app.evaluate(() => launchers.toMetronome())
  await expect(page.frameLocator('#METRO_WEBVIEW').getByText('这个页面暂时打不开')).toBeVisible()
})
