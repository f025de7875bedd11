/*
 * Drives the simulated phone through its device types, rotation, covered edges, wake locks and
 * links, and finally the frame around it. All but the last test begin with `start`, whose second
 * argument is a script for the web views; such scripts report by pushing to `parent.log`, which
 * `logged` reads back. The page itself uses the global `phone`, or `phoneHost.connect(window)`
 * after a reload. The last test opens `/frame.html` and looks at the app through its iframe.
 */
import { expect, type Page, test } from '@playwright/test'
import { logged, start } from './view'

/**
 * This reads the inline style, not the computed one, so a property that is not set gives an empty
 * string rather than `0px`.
 */
const statusBar = (page: Page) => page.evaluate(() => document.documentElement.style.getPropertyValue('--status-bar'))

test.describe('the simulated phone', () => {
  for (const [device, model, osName, isTablet, bar] of [
    ['android', 'Android', 'android', false, '30px'],
    ['iphone', 'iPhone', 'ios', false, '47px'],
    ['ipad', 'iPad', 'ios', true, '24px'],
  ] as const) {
    test(device, async ({ page }) => {
      await start(
        page,
        `const { dataset, style } = document.documentElement
        parent.log.push(dataset.device === 'iPad', style.getPropertyValue('--status-bar'))`,
        `?device=${device}`,
      )
      const info = await page.evaluate(() => phone.device.askInfo())
      expect(info).toMatchObject({ model, osName, screenWidth: 390, screenHeight: 844, windowWidth: 390 })
      expect(await statusBar(page)).toBe(bar)

      // one view runs under the status bar, the other begins below it
      await page.evaluate(() => phone.webviews.create('tuner', 'TUNER_WEBVIEW').show())
      // The script runs once per view and adds two entries each time, so the log grows: on the
      // iPhone from `[false, '47px']` to `[false, '47px', false, '0px']`.
      await expect.poll(() => logged(page)).toEqual([isTablet, bar])
      // This view is created but not shown, and its script still has to run.
      await page.evaluate(() => phone.webviews.create('tuner', 'METRO_WEBVIEW', { statusbar: { background: '#fff' } }))
      await expect.poll(() => logged(page)).toEqual([isTablet, bar, isTablet, '0px'])

      await page.evaluate(() => phone.device.setFullScreen(true))
      expect(await statusBar(page)).toBe('0px')
      await page.reload()
      await page.waitForFunction(() => window.phoneHost)
      const again = await page.evaluate(() => window.phoneHost!.connect(window).phone.device.info())
      // The id has to outlive the document, so it is compared with the one read before the reload.
      expect(again).toMatchObject({ model, deviceId: info.deviceId })
    })
  }
})

test('a view locked to landscape is wide on an upright phone and takes taps where it shows them', async ({ page }) => {
  // The size is read at the moment of the tap, so each tap logs the orientation that holds just
  // then.
  await start(page, `document.querySelector('button').onclick = () => parent.log.push([innerWidth, innerHeight])`)
  await page.evaluate(() => {
    phone.webviews.create('tuner', 'TUNER_WEBVIEW').show()
    phone.device.lockOrientation('landscape-primary')
  })
  const button = page.frameLocator('#TUNER_WEBVIEW').getByRole('button')
  // A tap goes to real screen coordinates. It arrives only if the turned view takes input where
  // the button is drawn.
  await button.tap()
  expect(await logged(page)).toEqual([[844, 390]])
  // a page that the view opens has its way back
  await page.evaluate(() => phone.pages.open('pages/music/videoPlay/videoPlay'))
  await page.getByRole('button', { name: '返回' }).tap()
  await page.setViewportSize({ width: 844, height: 390 }) // the phone itself is turned
  // The lock to landscape still holds and now agrees with the viewport, so the view must not be
  // turned a second time: it stays 844 by 390.
  await button.tap()
  await page.evaluate(() => phone.device.lockOrientation('portrait-primary'))
  await page.setViewportSize({ width: 390, height: 844 })
  await button.tap()
  expect(await logged(page)).toEqual([
    [844, 390],
    [844, 390],
    [390, 844],
  ])
})

test('a view knows what notch and home bar cover of its sides, however the phone is held', async ({ page }) => {
  // The view leaves its root element on the app's window, where `covered` can read the styles
  // directly.
  await start(page, `parent.root = document.documentElement`, '?device=iphone')
  await page.evaluate(() => phone.webviews.create('tuner', 'TUNER_WEBVIEW').show())
  // `root` exists only after the view's script has run, hence the wait before the first reading.
  await page.frameLocator('#TUNER_WEBVIEW').getByText('Tuner').waitFor()
  const covered = () =>
    page.evaluate(() => {
      const { style } = (window as unknown as { root: HTMLElement }).root
      return ['top', 'right', 'bottom', 'left'].map((side) => parseInt(style.getPropertyValue(`--inset-${side}`)))
    })
  expect(await covered()).toEqual([47, 0, 34, 0])
  await page.evaluate(() => phone.device.lockOrientation('landscape-primary'))
  // The same physical edges get new names: 47 at the top becomes 47 on the left, and 34 at the
  // bottom becomes 34 on the right.
  expect(await covered(), 'the view is turned').toEqual([0, 34, 0, 47])
  await page.setViewportSize({ width: 844, height: 390 })
  // With the phone itself turned, both long ends keep 47 free and the bottom 21. The new viewport
  // size reaches the page a little later, so this is polled.
  await expect.poll(covered, 'the phone is').toEqual([0, 47, 21, 47])
})

test('pages are kept upright on a phone, not on a tablet, with letters as large as ever', async ({ page }) => {
  for (const [device, size, width, letters] of [
    ['iphone', { width: 844, height: 390 }, 390, 15.6],
    ['ipad', { width: 1180, height: 820 }, 1180, 18],
  ] as const) {
    // The size is set before the app starts, so it begins on a phone that is already lying on its
    // side.
    await page.setViewportSize(size)
    await start(page, '', `?device=${device}`)
    await page.evaluate(() => {
      phone.device.lockOrientation('portrait-primary')
      return phone.pages.switchTab('pages/my/my')
    })
    const tabs = page.locator('.phone-tabs').filter({ visible: true })
    await expect(tabs).toBeVisible()
    // An upright page on an 844 by 390 phone is only as wide as the screen is high, 390; the
    // tablet uses its full 1180.
    const shown = await tabs.evaluate((bar) => [bar.clientWidth, parseFloat(getComputedStyle(document.body).fontSize)])
    expect(shown[0]).toBe(width)
    // Zero digits allow a difference below 0.5, so 15.6 accepts anything between 15.1 and 16.1.
    expect(shown[1]).toBeCloseTo(letters, 0)
  }
})

test('the screen stays on until the view that asked for it is closed', async ({ page }) => {
  // The counter has to be in place before the app's own scripts run, since they may ask for a lock
  // at any time.
  await page.addInitScript(() => {
    const locks = { held: 0 }
    const request = async () => {
      const lock = Object.assign(new EventTarget(), { released: false, release: async () => void free(lock) })
      locks.held++
      return lock
    }
    const free = (lock: { released: boolean }) => {
      // A lock released twice counts once; otherwise the counter could fall to zero while another
      // lock is held.
      if (!lock.released) locks.held--
      lock.released = true
    }
    // `wakeLock` is a getter without a setter on the prototype, so a plain assignment would not
    // replace it.
    Object.defineProperty(navigator, 'wakeLock', { value: { request } })
    Object.assign(window, { locks })
  })
  await start(page, `phone.device.keepAwake(true)`)
  const held = () => page.evaluate('locks.held')
  await page.evaluate(() => {
    phone.device.keepAwake(true)
    phone.webviews.create('tuner', 'TUNER_WEBVIEW').show()
  })
  // The view's own request has to be made before the page gives up its wish, or the count of 1
  // would not prove that the view keeps the screen on.
  await page.frameLocator('#TUNER_WEBVIEW').getByText('Tuner').waitFor()
  await page.evaluate(() => phone.device.keepAwake(false))
  expect(await held()).toBe(1)
  await page.evaluate(() => phone.webviews.top()!.close())
  await expect.poll(held).toBe(0)
})

test('links: copied text, a new page from a tap, and no other apps', async ({ page, context }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await start(
    page,
    `document.querySelector('button').onclick = async () => {
      await phone.links.copy('邀请码 123')
      await phone.links.open(location.origin + '/static/svg/logo-icon.svg')
      parent.log.push('done')
    }`,
  )
  await page.evaluate(() => phone.webviews.create('tuner', 'TUNER_WEBVIEW').show())
  // Listening starts before the tap, because the new page may open before the tap call returns.
  const opened = context.waitForEvent('page')
  await page.frameLocator('#TUNER_WEBVIEW').getByRole('button').tap()
  expect((await opened).url()).toContain('logo-icon.svg')
  await (await opened).close()
  await expect.poll(() => logged(page)).toEqual(['done'])

  const rest = await page.evaluate(async () => {
    const { links } = phone
    // Turns a refused link into its error code. A link that opens gives undefined, which the
    // comparison below rejects.
    const code = (opening: Promise<void>) => opening.catch((error) => error.code)
    const messenger = { package: 'com.tencent.mm', scheme: 'weixin://' }
    // Asked before the bench switches the messenger off, so the same question yields true here and
    // false in the list.
    const installed = links.isInstalled(messenger)
    window.bench!.set({ messenger: 'off' })
    return [
      await navigator.clipboard.readText(),
      await code(links.open('market://details?id=x')),
      await code(links.open('https://example.com/', 'com.huawei.appmarket')),
      installed,
      links.isInstalled(messenger),
    ]
  })
  expect(rest).toEqual(['邀请码 123', 'missing', 'missing', true, false])
})

test('the frame shows the phone that was chosen, and its back key works', async ({ page }) => {
  await page.setViewportSize({ width: 1280, height: 800 })
  await page.goto('/frame.html')
  const app = page.frameLocator('iframe')
  await page.getByRole('tab', { name: 'iPad' }).click()
  await expect(app.locator('html')).toHaveAttribute('data-device', 'iPad')
  await page.getByRole('tab', { name: 'Android' }).click()
  await expect(app.locator('html')).not.toHaveAttribute('data-device')
  await page.getByRole('button', { name: '转动' }).click()
  // Evaluated on the app's `html`, so these are the sizes inside the iframe and not those of the
  // page around it.
  await expect.poll(() => app.locator('html').evaluate(() => [innerWidth, innerHeight])).toEqual([892, 412])
  expect(await page.evaluate(() => document.documentElement.scrollHeight <= innerHeight)).toBe(true)

  // Here `window` is the app's own. The screen it opens lies inside the iframe, while the back key
  // that closes it belongs to the outer page.
  await app.locator('html').evaluate(() => window.phoneHost!.connect(window).phone.permissions.openSettings())
  await expect(app.getByText('打开麦克风和相机')).toBeVisible()
  await page.getByRole('button', { name: '返回键' }).click()
  await expect(app.getByText('打开麦克风和相机')).toBeHidden()
})
