import { expect, test } from '@playwright/test'
import { logged, start } from './view'

test('what the opener sets before the view is ready wins over the view, and calls keep their order', async ({
  page,
}) => {
  await start(
    page,
    `const commonAPI = { osType: 'own', heard: [], say(word) { this.heard.push(word + ' ' + this.osType) } }
    view.ready().then(() => { commonAPI.osType = 'found by the view' })
    view.expose('commonAPI', commonAPI)
    setTimeout(() => view.expose('late', { say: (list) => parent.log.push(list instanceof Array, commonAPI.heard) }), 200)`,
  )
  await page.evaluate(() => {
    const view = phone.webviews.create('tuner', 'TUNER_WEBVIEW')
    view.call('late.say', ['a list of the view’s own kind'])
    view.set('commonAPI.osType', 'ios')
    view.call('commonAPI.say', 'first')
    phone.webviews.get('TUNER_WEBVIEW')!.set('commonAPI.osType', 'android')
    view.call('commonAPI.say', 'second')
    view.call('commonAPI.missing')
  })
  await expect.poll(() => logged(page)).toEqual([true, ['first ios', 'second android']])
})

test('showing a view again does not load it anew, and the next one starts afresh', async ({ page }) => {
  await start(page, `parent.log.push('loaded')`)
  const ids = await page.evaluate(async () => {
    const { webviews } = phone
    const view = webviews.create('tuner', 'TUNER_WEBVIEW', { statusbar: { background: '#000' } })
    webviews.create('tuner', 'METRO_WEBVIEW').show()
    const before = webviews.top()?.id
    view.show()
    const shown = webviews.top()?.id
    view.hide()
    const hidden = webviews.top()?.id
    view.show()
    return [before, shown, hidden, webviews.top()?.id, webviews.create('tuner', 'TUNER_WEBVIEW').id]
  })
  expect(ids).toEqual(['METRO_WEBVIEW', 'TUNER_WEBVIEW', 'METRO_WEBVIEW', 'TUNER_WEBVIEW', 'TUNER_WEBVIEW'])
  await expect(page.frameLocator('#TUNER_WEBVIEW').getByText('Tuner')).toBeVisible()
  expect(await logged(page)).toEqual(['loaded', 'loaded'])

  await page.evaluate(() => {
    phone.webviews.get('TUNER_WEBVIEW')!.close()
    phone.webviews.create('tuner', 'TUNER_WEBVIEW')
  })
  await expect.poll(() => logged(page)).toHaveLength(3)
})

test('a view that closes itself is gone at once, and its end is heard once, after the call', async ({ page }) => {
  await start(
    page,
    `const { log, document } = parent
    view.expose('tuner', {
      leave() {
        view.close()
        view.close()
        log.push('call over', document.querySelector('iframe') === null)
      },
    })`,
  )
  await page.evaluate(() => {
    const { webviews } = phone
    const view = webviews.create('tuner', 'TUNER_WEBVIEW')
    webviews.get('TUNER_WEBVIEW')!.onClose(() => log.push('closed', webviews.get('TUNER_WEBVIEW') === undefined))
    view.onClose(() => log.push('never'))()
    view.call('tuner.leave')
  })
  await expect.poll(() => logged(page)).toEqual(['call over', true, 'closed', true])
})

test('a view closed in the middle of its work ends what it listened to', async ({ page }) => {
  await start(
    page,
    `phone.events.on('online', () => parent.log.push('heard by the view'))
    phone.webviews.get('METRO_WEBVIEW').onClose(() => parent.log.push('heard by the view'))
    setInterval(() => parent.log.push('tick'), 5)`,
  )
  await page.evaluate(() => phone.webviews.create('tuner', 'METRO_WEBVIEW').hide())
  await page.evaluate(() => phone.webviews.create('tuner', 'TUNER_WEBVIEW'))
  await page.waitForFunction(() => log.includes('tick'))
  await page.evaluate(() => {
    phone.webviews.get('TUNER_WEBVIEW')!.close()
    log.length = 0
    phone.events.on('online', () => log.push('heard by the app'))
    phone.webviews.get('METRO_WEBVIEW')!.close()
    phone.events.emit('online')
  })
  await page.waitForTimeout(50)
  expect(await logged(page)).toEqual(['heard by the app'])
})

test('the back key asks the view, or closes it', async ({ page }) => {
  await start(
    page,
    `if (frameElement.id === 'TUNER_WEBVIEW') view.onBack(() => parent.log.push('asked'))
    parent.log.push('loaded')`,
  )
  await page.evaluate(() => {
    phone.webviews.create('tuner', 'METRO_WEBVIEW').show()
    phone.webviews.create('tuner', 'TUNER_WEBVIEW').show()
  })
  await expect.poll(() => logged(page)).toHaveLength(2)
  await page.evaluate(() => window.bench!.back())
  expect(await logged(page)).toEqual(['loaded', 'loaded', 'asked'])
  await page.evaluate(() => {
    phone.webviews.top()!.hide()
    window.bench!.back()
  })
  await expect(page.locator('iframe')).toHaveCount(1)
  await expect(page.locator('#TUNER_WEBVIEW')).toBeHidden()
})

test('an address keeps every value, and a prefetch brings the scripts along', async ({ page }) => {
  await start(page)
  const address = await page.evaluate(() =>
    phone.webviews.address('musicTheory', { name: '第一课 & 100%+', level: 0, none: undefined }, 'exam/list'),
  )
  const { pathname, searchParams, hash } = new URL(address)
  expect([pathname, ...searchParams, hash]).toEqual([
    '/hybrid/html/pages/musicTheory/index.html',
    ['name', '第一课 & 100%+'],
    ['level', '0'],
    '#/exam/list',
  ])

  const body = '<script type="module" src="../../../../assets/tuner.js"></script>'
  await page.route('**/pages/tuner/index.html', (route) => route.fulfill({ contentType: 'text/html', body }))
  const script = page.waitForRequest('**/assets/tuner.js')
  await page.evaluate(() => phone.webviews.prefetch('tuner'))
  expect(new URL((await script).url()).pathname).toBe('/assets/tuner.js')
})

test('two views and the app write the same database at once, and nothing is lost', async ({ page }) => {
  await start(
    page,
    `view.expose('writer', {
      async write(from) {
        const insert = (n) => phone.database.execute('numbers', { sql: 'insert into numbers values (?)', values: [n] })
        await Promise.all(Array.from({ length: 20 }, (_, i) => insert(from + i)))
        parent.log.push('written')
      },
    })`,
  )
  const written = await page.evaluate(async () => {
    const { database, webviews } = phone
    await database.open({ name: 'numbers', path: '_doc/numbers.db' })
    await database.execute('numbers', { sql: 'create table numbers (n integer)' })
    webviews.create('tuner', 'TUNER_WEBVIEW').call('writer.write', 0)
    webviews.create('tuner', 'METRO_WEBVIEW').call('writer.write', 100)
    for (let n = 200; n < 220; n++) {
      await database.execute('numbers', { sql: 'insert into numbers values (?)', values: [n] })
    }
    while (log.length < 2) await new Promise((next) => setTimeout(next, 10))
    return database.select('numbers', { sql: 'select count(*) as rows, count(distinct n) as numbers from numbers' })
  })
  expect(written).toEqual([{ rows: 60, numbers: 60 }])
})
