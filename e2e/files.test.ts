import { expect, test, type Page } from '@playwright/test'
import { strToU8, zipSync } from 'fflate'
import type { Files, Zip } from '../src/phone/files/contract'
import { memoryFiles } from '../src/phone/files/memory'

// scripts of the test run inside the pages
test.use({ bypassCSP: true })

declare global {
  interface Window {
    files: Files
    zip: Zip
  }
}

/** Opens the app's document, with the phone's files at hand. */
async function open(page: Page, query = '') {
  await page.goto(`/${query}`)
  await page.waitForFunction(() => window.phoneHost)
  await page.evaluate(() => {
    const { files, zip } = window.phoneHost!.connect(window).phone
    Object.assign(window, { files, zip })
  })
}

const read = (page: Page, path: string) => page.evaluate((path) => window.files.readText(path), path)
const write = (page: Page, path: string, text: string) =>
  page.evaluate(([path, text]) => window.files.write(path!, text!), [path, text])
const found = (page: Page, path: string) => page.evaluate(async (path) => Boolean(await window.files.find(path)), path)

/** What the tests without a browser rely on: files in memory answer like these. */
async function answers(files: Files, zip: Zip) {
  const seen: unknown[] = []
  const note = (answer: Promise<unknown>) =>
    answer.then(
      (value) => seen.push(value),
      ({ code }) => seen.push(code),
    )
  await files.write('a/b/file', 'text')
  await note(files.write('a/b', 'a folder is there'))
  await note(files.write('a/b/file/c', 'a file is there'))
  await note(files.folder('a/b/file'))
  await note(files.folder('a/b/file/c'))
  for (const path of ['', 'a', 'a/b/file', 'a/b/file/c', 'a/none', 'none/none']) {
    await note(files.find(path))
    await note(files.list(path))
    await note(files.readText(path))
    await note(files.address(path).then(() => 'an address'))
  }
  await note(files.remove('a/b/file/c'))
  await note(files.remove('none/none'))
  await note(zip.compress('a/none', 'x.zip'))
  await note(zip.extract('a/b/file', 'a'))
  await note(zip.compress('a', 'a/x.zip'))
  await note(zip.extract('a/x.zip', '_documents/new'))
  await note(files.readText('_documents/new/b/file'))
  await note(files.remove('a'))
  await note(files.list('_doc'))
  return seen
}

test('files in the browser and in memory answer alike', async ({ page }) => {
  await open(page)
  const { files, zip } = memoryFiles()
  expect(await page.evaluate(`(${answers})(files, zip)`)).toEqual(await answers(files, zip))
})

test('files survive a restart, temporary ones do not, and each phone has its own', async ({ page }) => {
  const sheet = '_documents/musicJSON/第一课 "100%" #1?.json'
  await open(page)
  await write(page, sheet, '{"音":1}')
  const temporary = await page.evaluate(() => window.files.temporary('take.wav', new Blob(['x'])))
  expect(await found(page, temporary)).toBe(true)

  await open(page, '?phone=teacher/1')
  expect(await found(page, sheet)).toBe(false)
  await write(page, '_doc/x', 'teacher')

  await open(page, '?phone=')
  expect(await read(page, `/${sheet.replace('/', '//')}`)).toBe('{"音":1}')
  expect(await found(page, temporary)).toBe(false)
  expect(await found(page, '_doc/x')).toBe(false)
})

test('a page killed in the middle of a write leaves the old file whole', async ({ context, page }) => {
  await open(page)
  await page.evaluate(() => {
    const again = async (n: number): Promise<void> => {
      await window.files.write('_doc/sheet', new Uint8Array(2_000_000).fill(n % 250).buffer)
      return again(n + 1)
    }
    void again(0)
  })
  const sheet = (page: Page) =>
    page.evaluate(async () => {
      const bytes = new Uint8Array(await window.files.readBytes('_doc/sheet'))
      return { length: bytes.length, n: bytes[0]!, whole: bytes.every((byte) => byte === bytes[0]) }
    })
  await expect.poll(async () => (await sheet(page)).n, { timeout: 20_000 }).toBeGreaterThan(1)
  const chromium = await context.newCDPSession(page)
  void chromium.send('Page.crash').catch(() => {})
  await page.waitForEvent('crash')

  const next = await context.newPage()
  await page.close()
  await open(next)
  expect(await sheet(next)).toMatchObject({ length: 2_000_000, whole: true })
  expect(await next.evaluate(() => window.files.list('_doc'))).toHaveLength(1)
})

/** As a phone that has room for so many bytes more. */
async function leaveRoom(page: Page, origin: string, bytes: number) {
  const chromium = await page.context().newCDPSession(page)
  const used = await page.evaluate(async () => (await navigator.storage.estimate()).usage!)
  await chromium.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: used + bytes })
}

test('a file that finds no room is refused, and the old one stays', async ({ page, baseURL }) => {
  await open(page)
  await write(page, 'take.txt', 'old')
  await leaveRoom(page, baseURL!, 100_000)
  await expect(write(page, 'take.txt', 'new'.repeat(1_000_000))).rejects.toThrow()
  expect(await read(page, 'take.txt')).toBe('old')
})

test('30 MB are written and read back while the page stays awake', async ({ page }) => {
  await open(page)
  const seen = await page.evaluate(async () => {
    const bytes = new Uint8Array(30_000_000)
    for (let k = 0; k < bytes.length; k++) bytes[k] = k % 251
    let beats = 0
    const beat = setInterval(() => beats++, 10)
    const start = performance.now()
    await window.files.write('_documents/tone/Horn.tone', bytes.buffer)
    const written = performance.now()
    const back = new Uint8Array(await window.files.readBytes('_documents/tone/Horn.tone'))
    const done = performance.now()
    clearInterval(beat)
    const same = back.length === bytes.length && back.every((byte, k) => byte === k % 251)
    return { same, write: Math.round(written - start), read: Math.round(done - written), beats }
  })
  test.info().annotations.push({ type: '30 MB', description: JSON.stringify(seen) })
  expect(seen.same).toBe(true)
  // a blocked page would not have counted
  expect(seen.beats).toBeGreaterThan(2)
})

test('an address shows the picture as it is now', async ({ page }) => {
  await open(page)
  const widths = await page.evaluate(async () => {
    const shown = async () => {
      const image = new Image()
      image.src = await window.files.address('_doc/musicImg/1.svg')
      await image.decode()
      return image.naturalWidth
    }
    const draw = (width: number) =>
      window.files.write('_doc/musicImg/1.svg', `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="9"/>`)
    await draw(10)
    const first = await shown()
    await draw(20)
    return [first, await shown()]
  })
  expect(widths).toEqual([10, 20])
})

test("the app's own files can be read, by their served address too", async ({ page }) => {
  await open(page)
  expect(await read(page, '_www/index.html')).toContain('<html')
  expect(await page.evaluate(() => window.files.address('_www/static/a b.png'))).toMatch(/^http.*\/static\/a%20b\.png$/)
  expect(await found(page, '_www/static/none.png')).toBe(false)
})

test('what a web view asked to be written is written after it is gone', async ({ page }) => {
  await open(page)
  await page.evaluate(() => {
    const frame = document.body.appendChild(document.createElement('iframe'))
    const view = frame.contentWindow as Window & typeof globalThis
    view.files = window.phoneHost!.connect(view).phone.files
    view.eval(`files.write('_doc/last', new Blob([new Uint8Array(5000000)])); files.write('_doc/last', 'word')`)
    frame.remove()
  })
  await expect.poll(() => found(page, '_doc/last')).toBe(true)
  expect(await read(page, '_doc/last')).toBe('word')
})

for (const [flaw, script] of [
  ['has no way to move files', 'delete FileSystemFileHandle.prototype.move'],
  ['refuses to move files', 'FileSystemFileHandle.prototype.move = () => Promise.reject(new DOMException())'],
])
  test(`a browser that ${flaw} replaces them all the same, and leaves no half ones`, async ({ page, baseURL }) => {
    await page.route('**/assets/worker-*.js', async (route) => {
      const answer = await route.fetch()
      await route.fulfill({ response: answer, body: `${script};${await answer.text()}` })
    })
    await open(page)
    await write(page, '_doc/x', 'a longer text')
    await write(page, '_doc/x', 'short')
    expect(await read(page, '_doc/x')).toBe('short')

    // there is room for one of the two copies that it takes
    await leaveRoom(page, baseURL!, 9_000_000)
    for (const path of ['_doc/score.d', '_doc/x'])
      await expect(write(page, path, 'x'.repeat(6_000_000))).rejects.toThrow()
    expect(await found(page, '_doc/score.d')).toBe(false)
    expect(await read(page, '_doc/x')).toBe('short')
  })

test('archives are unpacked and packed, with the database in its place', async ({ page }) => {
  const pictures = Object.fromEntries(Array.from({ length: 50 }, (_, k) => [`Horn/${k}.png`, strToU8(`picture ${k}`)]))
  const good = Buffer.from(zipSync(pictures)).toString('base64')
  const bad = Buffer.from(zipSync({ 'fine.png': strToU8(''), '../../evil': strToU8('') })).toString('base64')
  await open(page)
  const seen = await page.evaluate(
    async ([good, bad]) => {
      const { files, zip } = window
      const bytes = (text: string) => Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0)).buffer
      const { database } = window.phoneHost!.connect(window).phone
      await database.open({ name: 'tolvData', path: '_doc/tolvData.db' })
      await database.execute('tolvData', { sql: 'CREATE TABLE IF NOT EXISTS notes (n)' })
      await files.write('_doc/musicHP/HornHP.zip', bytes(good!))
      await files.write('_temp/bad.zip', bytes(bad!))

      const refused = await zip.extract('_temp/bad.zip', '_doc/bad').catch(({ code }) => code)
      await zip.extract('_doc/musicHP/HornHP.zip', '_doc/musicHP/')
      await zip.compress('_doc/', '_doc/db_1.zip')
      await zip.extract('_doc/db_1.zip', '_temp/all')
      return {
        refused,
        found: (await files.list('_temp/all')).map(({ name }) => name).sort(),
        picture: await files.readText('_temp/all/musicHP/Horn/49.png'),
        database: (await files.readText('_temp/all/tolvData.db')).slice(0, 15),
      }
    },
    [good, bad],
  )
  expect(seen).toEqual({
    refused: 'forbidden',
    found: ['musicHP', 'tolvData.db'],
    picture: 'picture 49',
    database: 'SQLite format 3',
  })
})

test('who comes back to a window that has dropped everything is told so at the first tap', async ({ page }) => {
  await open(page, '?phone=dropped#/pages/test/test')
  const told = page.getByText('这个窗口留不住练习记录')
  const restAndTap = async (minutes: number) => {
    await page.evaluate((ms) => {
      const now = Date.now
      Date.now = () => now() + ms
    }, minutes * 60_000)
    await page.mouse.click(1, 1)
  }
  await restAndTap(11)
  // not while the start still writes there
  const drop = () =>
    expect(() =>
      page.evaluate(async () => {
        const all = await navigator.storage.getDirectory()
        await all.removeEntry('files-dropped', { recursive: true }).catch((error: DOMException) => {
          if (error.name !== 'NotFoundError') throw error
        })
      }),
    ).toPass()
  await drop()
  await page.mouse.click(1, 1)
  await page.waitForTimeout(300)
  await expect(told).toBeHidden()
  // most have played meanwhile, in a web view
  await page.evaluate(() => window.phoneHost!.connect(window).phone.webviews.create('tuner', 'OVER').show())
  await expect(page.frameLocator('#OVER').getByRole('button').first()).toBeVisible()
  await drop()
  await restAndTap(11)
  await expect(told).toBeVisible()
})
