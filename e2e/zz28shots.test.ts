import { test } from '@playwright/test'
const trainIndex = { typeIndex: 0, typeName: 'x', instrumentName: 'Violin', instrumentNameCn: '小提琴', levelIndex: 0 }
const sizes = { phone: { width: 390, height: 844 }, pad: { width: 820, height: 1180 } }
for (const [name, viewport] of Object.entries(sizes)) {
  test(name, async ({ browser }) => {
    test.setTimeout(120000)
    const page = await browser.newPage({ viewport, hasTouch: true })
    page.on('response', (r) => r.status() >= 400 && console.log(name, r.status(), r.url()))
    page.on('console', (m) => m.type() === 'error' && console.log(name, m.text().slice(0, 300)))
    const shot = async (what: string, ms = 900) => { await page.waitForTimeout(ms); await page.screenshot({ path: `/tmp/h28/b-${what}-${name}.png` }) }
    const open = (route: string, query = {}) => page.evaluate(([r, q]) => window.phoneHost!.connect(window).phone.pages.open(r as string, q as object as never), [route, query])
    const set = (key: string, value: unknown) => page.evaluate(([k, v]) => window.phoneHost!.connect(window).phone.storage.set(k as never, v as never), [key, value])
    await page.goto('/#/pages/test/test')
    await page.locator('[data-route="pages/test/test"]').waitFor()
    await set('trainIndex', trainIndex)
    const front = page.locator('.phone-page:not(.below)')
    await page.route('**/classes/album*', async (route) => {
      const a = await (await route.fetch()).json()
      for (const row of a.results) { 
        if (row.totalListJSON) row.totalListJSON.chapter[0].title += '与很长很长很长的章节名称，写也写不完的章节名称' }
      await route.fulfill({ json: a })
    })
    await open('pages/music/newAlbum/newAlbum', { albumId: 'Violin-chapters' }); await shot('chapters-long')
    await page.unrouteAll()
    await set('albumId', 'Violin-pieces'); await open('pages/music/album/album'); await shot('album-long')
    await front.getByRole('button', { name: '友谊地久天长' }).click(); await shot('ask', 2500)
    await page.getByRole('dialog').getByRole('button', { name: '确定' }).click(); await shot('score', 6000)
    await page.frameLocator('iframe[src*="/pages/music/"]').getByRole('button', { name: '示范图片' }).click({ timeout: 4000 }).catch((e) => console.log(e.message.slice(0, 300)))
    await shot('demo', 1500)
    await page.close()
  })
}
