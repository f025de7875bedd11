import { expect, test, type Page } from '@playwright/test'

async function open(page: Page, address = '/') {
  await page.goto(address)
  await page.waitForFunction(() => window.phoneHost)
}

const albumId = (page: Page) => page.evaluate(() => window.phoneHost!.connect(window).phone.storage.get('albumId'))

test('a key survives a reload in the same breath', async ({ page }) => {
  await open(page)
  for (const id of ['album-1', 'album-2', 'album-3']) {
    await Promise.all([
      page.waitForEvent('domcontentloaded'),
      page.evaluate((id) => {
        const { storage } = window.phoneHost!.connect(window).phone
        storage.set('musicALLJSON', {
          arry: Array(20_000).fill({ disableFlag: '', name: id, engName: id, info: null }),
        })
        storage.set('albumId', id)
        location.reload()
      }, id),
    ])
    await page.waitForFunction(() => window.phoneHost)
    expect(await albumId(page)).toBe(id)
  }
})

test('keys outlast a connection that the browser has ended', async ({ context, page, baseURL }) => {
  const write = (id: string) =>
    page.evaluate((id) => window.phoneHost!.connect(window).phone.storage.set('albumId', id), id)
  await open(page)
  await write('before')
  const chromium = await context.newCDPSession(page)
  await chromium.send('Storage.clearDataForOrigin', { origin: baseURL!, storageTypes: 'indexeddb' })
  await write('after')
  const kept = () =>
    page.evaluate(async () => {
      const db = await new Promise<IDBDatabase | void>((resolve) => {
        const opening = indexedDB.open('keys')
        opening.onsuccess = () => resolve(opening.result)
        // to make it anew is the app's part
        opening.onupgradeneeded = () => opening.transaction!.abort()
        opening.onerror = () => resolve()
      })
      if (!db) return
      const reading = db.transaction('texts').objectStore('texts').get('albumId')
      await new Promise((resolve) => (reading.onsuccess = resolve))
      db.close()
      return reading.result
    })
  await expect.poll(kept).toBe('after')
})

test('a full phone says that a key will not last, and keeps it once there is room', async ({ page }) => {
  await open(page)
  const write = (isFull: boolean) =>
    page.evaluate(async (isFull) => {
      const { prototype } = IDBObjectStore
      const { put } = prototype
      if (isFull)
        prototype.put = function (...given) {
          const request = put.apply(this, given)
          this.transaction.abort()
          return request
        }
      const { storage } = window.phoneHost!.connect(window).phone
      storage.set('albumId', 'album-1')
      const isKept = await storage.isKept('albumId')
      prototype.put = put
      return isKept
    }, isFull)
  expect(await write(true)).toBe(false)
  expect(await write(false)).toBe(true)
  await page.reload()
  await page.waitForFunction(() => window.phoneHost)
  expect(await albumId(page)).toBe('album-1')
})

const before = (script: () => void) => (page: Page) => page.addInitScript(script)
const inScript = (name: string, text: string) => (page: Page) =>
  page.route(`**/assets/${name}-*.js`, async (route) => {
    const response = await route.fetch()
    return route.fulfill({ response, body: `${text}\n${await response.text()}` })
  })
const OBSTACLES: [string, string, (page: Page) => Promise<unknown>][] = [
  ['no database', '手机的存储空间可能已满', before(() => delete (IDBFactory.prototype as Partial<IDBFactory>).open)],
  [
    'a private window',
    '请用普通窗口打开',
    before(() => (StorageManager.prototype.getDirectory = () => Promise.reject(new Error('private')))),
  ],
  [
    'no private files',
    '这个浏览器的版本较旧',
    before(() => delete (StorageManager.prototype as Partial<StorageManager>).getDirectory),
  ],
  ['no locks', '这个浏览器的版本较旧', before(() => Reflect.deleteProperty(Navigator.prototype, 'locks'))],
  [
    'files that nothing waits for',
    '这个浏览器的版本较旧',
    inScript('worker', 'FileSystemSyncAccessHandle.prototype.truncate = async () => {}'),
  ],
  ['a script that fails', '暂时打不开', inScript('app', 'throw new Error("too new")')],
]
for (const [obstacle, reason, obstruct] of OBSTACLES)
  test(`a phone that cannot be opened says why: ${obstacle}`, async ({ page }) => {
    await obstruct(page)
    await page.goto('/')
    await expect(page.getByText(reason)).toBeVisible()
  })

test('a start whose scripts never come says what to look at', async ({ page }) => {
  await page.route('**/assets/base-*.js', (route) => route.abort())
  await page.goto('/')
  await expect(page.locator('body')).toMatchAriaSnapshot('- text: /请检查网络/')
})

test('every named phone has its own keys', async ({ context, page }) => {
  const write = (page: Page, id: string) =>
    page.evaluate((id) => window.phoneHost!.connect(window).phone.storage.set('albumId', id), id)
  await open(page)
  await write(page, 'mine')
  const other = await context.newPage()
  await open(other, '/?phone=teacher')
  expect(await albumId(other)).toBeNull()
  await write(other, 'hers')
  expect(await albumId(page)).toBe('mine')
})

test('a second tab is told why, and goes on when the first closes', async ({ context, page }) => {
  await open(page)
  await page.evaluate(() => window.phoneHost!.connect(window).phone.storage.set('albumId', 'kept'))

  const second = await context.newPage()
  await second.goto('/')
  await expect(second.getByText('已在另一个窗口打开')).toBeVisible()
  expect(await second.evaluate(() => window.phoneHost)).toBeUndefined()

  await page.close()
  await second.waitForFunction(() => window.phoneHost)
  await expect(second.getByText('已在另一个窗口打开')).toBeHidden()
  expect(await albumId(second)).toBe('kept')
})

test('an address that the browser does not trust says what is missing', async ({ baseURL, page }) => {
  await page.goto(baseURL!.replace('127.0.0.1', '0.0.0.0'))
  await expect(page.getByText('请换一个网址打开')).toBeVisible()
})
