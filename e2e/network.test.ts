import { expect, test, type Frame, type Page } from '@playwright/test'
import { build, type Rollup } from 'vite'
import type { networkFor } from '../src/phone/network/network'

// scripts of the test run inside the pages
test.use({ bypassCSP: true })

type Network = ReturnType<typeof networkFor>
declare global {
  interface Window extends Network {
    network: { networkFor: typeof networkFor }
  }
}

let script = ''
test.beforeAll(async () => {
  const lib = { entry: 'src/phone/network/network.ts', formats: ['iife' as const], name: 'network' }
  const built = await build({ configFile: false, logLevel: 'error', build: { write: false, lib } })
  script = (built as Rollup.RollupOutput[])[0]!.output[0].code
})

/** Gives a document its own requests over the phone's files, as every document of the app has them. */
async function connect(document: Page | Frame) {
  await document.addScriptTag({ content: script })
  await document.evaluate(() => {
    const { files } = window.parent.phoneHost!.connect(window).phone
    Object.assign(window, { files }, window.network.networkFor(files))
  })
}

async function open(page: Page) {
  await page.goto('/')
  await page.waitForFunction(() => window.phoneHost)
  await connect(page)
}

test('a file goes up behind its form fields and comes down again', async ({ page }) => {
  await open(page)
  const seen = await page.evaluate(async () => {
    const bytes = new Uint8Array(3_000_000).map((_, k) => k % 251)
    await window.files.write('_documents/take.wav', bytes.buffer)
    const policy = (await window.request({ url: '/tolvFileProxy/policy' })).data as Record<string, string>
    const key = `${policy.startsWith}第一课.wav`
    const names = ['OSSAccessKeyId', 'signature', 'policy', 'key', 'startsWith', 'success_action_status']
    const values = { ...policy, key, success_action_status: '200' } as Record<string, string>

    const sent: { done: number; total: number }[] = []
    const form = { fields: names.map((name): [string, string] => [name, values[name]!]), file: '_documents/take.wav' }
    const upload = window.upload(policy.host!, { ...form, field: 'file' }, { onProgress: (bytes) => sent.push(bytes) })
    const { status } = await upload.finished

    const got: { done: number; total: number }[] = []
    const address = `${policy.host}/${key}`
    const download = window.download(address, '_doc/back.wav', { onProgress: (bytes) => got.push(bytes) })
    const answer = await download.finished
    const back = new Uint8Array(await window.files.readBytes('_doc/back.wav'))
    const same = back.length === bytes.length && back.every((byte, k) => byte === bytes[k])
    return { statuses: [status, answer.status], same, sent: sent.at(-1)!, got: got.at(-1)! }
  })
  expect(seen).toMatchObject({ statuses: [200, 200], same: true, got: { done: 3_000_000, total: 3_000_000 } })
  expect(seen.sent.done).toBe(seen.sent.total)
  expect(seen.sent.total).toBeGreaterThan(3_000_000)
})

test('an upload settles whatever happens', async ({ page }) => {
  await page.route('**/refused', (route) => route.fulfill({ status: 403, body: 'no' }))
  await page.route('**/lost', (route) => route.abort())
  await page.route('**/silent', () => {})
  await open(page)
  const answers = await page.evaluate(async () => {
    await window.files.write('_doc/x', 'x')
    const send = (url: string, file = '_doc/x') => window.upload(url, { file, field: 'image' }, { timeout: 500 })
    const aborted = [send('/silent'), send('/silent')]
    aborted[0]!.abort()
    setTimeout(() => aborted[1]!.abort(), 100)
    const all = [send('/refused'), send('/lost'), send('/silent'), send('/refused', '_doc/none'), send('http://')]
    return Promise.all([...all, ...aborted].map(({ finished }) => finished))
  })
  expect(answers).toEqual([{ status: 403, text: 'no' }, ...Array(6).fill({ status: 0, text: '' })])
})

test('without a network nothing gets through, from a web view neither, but the app keeps its own files', async ({
  page,
}) => {
  await open(page)
  await page.evaluate(() => document.body.append(document.createElement('iframe')))
  const view = page.frames()[1]!
  await connect(view)
  const tryAll = (document: Page | Frame) =>
    document.evaluate(async () => {
      await window.files.write('_doc/x', 'x')
      return [
        await window.request({ url: '/index.html' }).then(
          ({ status }) => status,
          ({ code }) => code,
        ),
        (await window.download('/index.html', '_doc/index.html').finished).status,
        (await window.upload('/tolvFileProxy/ali_file', { file: '_doc/x', field: 'image' }).finished).status,
        (await window.files.readText('_www/index.html')).length > 0,
      ]
    })
  expect(await tryAll(view)).toEqual([200, 200, 200, true])
  await page.evaluate(() => window.bench!.set({ network: 'off' }))
  for (const document of [page, view]) expect(await tryAll(document)).toEqual(['failed', 0, 0, true])
  await page.evaluate(() => window.bench!.set({ network: 'on' }))
  expect(await tryAll(view)).toEqual([200, 200, 200, true])
})
