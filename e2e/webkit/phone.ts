import { type ChildProcess, spawn, spawnSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'

type Place = [x: number, y: number]

const SIZE = { width: 390, height: 844 }
const PATIENCE = 20_000 // ms
const VIEW = '#MUSIC_WEBVIEW'

const works = (command: string, ...args: string[]) => spawnSync(command, args, { stdio: 'ignore' }).status === 0

/** Whether Debian's WebKit is here, with all that `tools/setup.js` installs for it. */
export const hasWebKit = () =>
  works('which', 'WebKitWebDriver', 'Xvfb') &&
  works('/usr/bin/python3', '-c', 'import gi; gi.require_version("WebKit2", "4.1")')

type Found<T> = Exclude<T, undefined | false>
export async function until<T>(what: string, look: () => Promise<T>, patience = PATIENCE): Promise<Found<T>> {
  for (const end = Date.now() + patience; Date.now() < end; await sleep(100)) {
    const found = await look().catch(() => undefined)
    if (found) return found as Found<T>
  }
  throw new Error(`never came: ${what}`)
}

function freePort(): Promise<number> {
  return new Promise((resolve) => {
    const server = createServer().listen(0, '127.0.0.1', () => {
      const { port } = server.address() as { port: number }
      server.close(() => resolve(port))
    })
  })
}

/** An iPhone in the engine that all of them have. What it stores lasts from `close` to `open`. */
export class WebKitPhone {
  private readonly folder = mkdtempSync(join(tmpdir(), 'webkit-'))
  private readonly started: ChildProcess[] = []
  private driver = ''
  private session = ''

  async start() {
    const size = `${SIZE.width}x${SIZE.height}x24`
    const screen = this.run('Xvfb', ['-displayfd', '1', '-screen', '0', size, '-nolisten', 'tcp'])
    const display = await new Promise<string>((resolve) =>
      screen.stdout!.once('data', (number) => resolve(`:${number}`.trim())),
    )
    const port = await freePort()
    // the last one stands for a sound card
    const env = { DISPLAY: display, PHONE_FOLDER: this.folder, GST_PLUGIN_FEATURE_RANK: 'fakeaudiosink:MAX' }
    this.run('WebKitWebDriver', [`--port=${port}`], env)
    this.driver = `http://127.0.0.1:${port}`
    await this.open()
  }

  end() {
    for (const child of this.started.reverse()) child.kill()
    rmSync(this.folder, { recursive: true, force: true, maxRetries: 5 })
  }

  private run(command: string, args: string[], env = {}) {
    const all = { ...process.env, TZ: 'Asia/Shanghai', ...env }
    const child = spawn(command, args, { stdio: ['ignore', 'pipe', 'ignore'], env: all })
    child.stdout.resume()
    this.started.push(child)
    return child
  }

  // the browser

  private async ask(method: string, path: string, body?: object) {
    const answer = await fetch(this.driver + path, { method, body: JSON.stringify(body) })
    const { value } = await answer.json()
    if (value?.error) throw new Error(`${value.error}: ${value.message}`)
    return value
  }
  private tell = (path: string, body = {}) => this.ask('POST', `${this.session}/${path}`, body)

  async open() {
    const options = { binary: join(import.meta.dirname, 'window.py'), args: [] }
    const capabilities = { alwaysMatch: { 'webkitgtk:browserOptions': options } }
    const { sessionId } = await until('the browser', () => this.ask('POST', '/session', { capabilities }))
    this.session = `/session/${sessionId}`
    await this.tell('window/rect', SIZE)
  }
  close = () => this.ask('DELETE', this.session)
  goTo = (url: string) => this.tell('url', { url })
  picture = async () => Buffer.from(await this.ask('GET', `${this.session}/screenshot`), 'base64')

  evaluate<A extends unknown[], T>(task: (...args: A) => T, ...args: A): Promise<Awaited<T>> {
    return this.tell('execute/sync', { script: `return (${task})(...arguments)`, args })
  }

  leaveView = () => this.tell('frame', { id: null })
  /** From here on, everything happens in the score page. */
  async enterView() {
    await this.leaveView()
    await this.tell('frame', { id: await this.tell('element', { using: 'css selector', value: VIEW }) })
  }

  // the user

  /** Waits until the thing stands still: pages slide in. */
  find = (name: string) =>
    until(name, async () => {
      const before = await this.evaluate(placeOf, name)
      await sleep(100)
      return String(await this.evaluate(placeOf, name)) === String(before) && before
    })

  tap = async (name: string) => this.tapAt(await this.find(name))

  async tapAt(place: Place) {
    const [x, y] = await this.evaluate(onScreen, place)
    const actions = [
      { type: 'pointerMove', x, y },
      { type: 'pointerDown', button: 0 },
      { type: 'pause', duration: 40 },
      { type: 'pointerUp', button: 0 },
    ]
    await this.tell('actions', {
      actions: [{ type: 'pointer', id: 'finger', parameters: { pointerType: 'touch' }, actions }],
    })
  }

  async type(field: string, text: string) {
    await this.tap(field)
    const actions = [...text].flatMap((value) => ['keyDown', 'keyUp'].map((type) => ({ type, value })))
    await this.tell('actions', { actions: [{ type: 'key', id: 'keys', actions }] })
  }

  sees = (text: string, patience?: number) =>
    until(
      text,
      () => this.evaluate((text) => document.body.innerText.replace(/\s+/g, '').includes(text), text),
      patience,
    )

  arrivesAt = (route: string) =>
    until(route, () =>
      this.evaluate((route) => !!document.querySelector(`.phone-page:not(.below)[data-route="${route}"]`), route),
    )
}

// these two run in the page

/** The middle of the first thing whose name begins so and that a tap would reach. */
function placeOf(name: string): Place | undefined {
  const things = document.querySelectorAll<HTMLElement>('button, [role=tab], label, input:not([type=checkbox])')
  for (const thing of things) {
    const text = thing.ariaLabel ?? ((thing as HTMLInputElement).placeholder || thing.innerText)
    if (!text.trim().startsWith(name)) continue
    thing.scrollIntoView({ block: 'nearest' })
    const { x, y, width, height } = thing.getBoundingClientRect()
    const place: Place = [x + width / 2, y + height / 2]
    if (thing.contains(document.elementFromPoint(...place))) return place
  }
}

/** From a place in the document to the one on the screen: the app turns a web view on its side. */
function onScreen([x, y]: Place): Place {
  const box = window.frameElement?.getBoundingClientRect()
  const place = !box ? [x, y] : box.width < innerWidth ? [box.right - y, box.top + x] : [box.left + x, box.top + y]
  return place.map(Math.round) as Place
}
