import { coming } from '../pages/coming'
import type { QueryInput } from '../pages/contract'
import { addLayer, type Layer, removeLayer, screenElement, topLayer } from '../layers'
import type { Scope } from '../scope'
import type { View, Webview, WebviewApp, Webviews, WebviewStyle } from './contract'
import { Frame, frameOf } from './frame'
import { prefetch } from './prefetch'
import './webviews.css'

const open = new Map<string, ScreenFrame>()

/** A web view over the whole screen, among the pages. */
class ScreenFrame extends Frame {
  layer?: Layer

  constructor(
    element: HTMLIFrameElement,
    readonly statusBar?: string,
  ) {
    super(element)
  }

  override show() {
    if (this.closed || (this.layer && this.layer === topLayer())) return
    // a page that was asked for before would come over it
    coming.value?.giveUp()
    this.hide()
    this.layer = addLayer({ onBack: () => (this.onBack ? this.onBack() : this.close()) })
    this.element.style.zIndex = String(this.layer.z)
    this.element.classList.add('shown')
    // else the keyboard would still serve the page below
    this.element.focus()
    paintStatusBar()
  }

  override hide() {
    if (this.layer) removeLayer(this.layer)
    this.layer = undefined
    this.element.classList.remove('shown')
    paintStatusBar()
  }

  override close() {
    if (open.get(this.element.id) === this) open.delete(this.element.id)
    this.hide()
    super.close()
  }
}

const top = () =>
  [...open.values()]
    .filter((frame) => frame.layer)
    .sort((a, b) => a.layer!.z - b.layer!.z)
    .at(-1)

/** The phone's own bar takes the colour of the page and chooses its text by it. */
function paintStatusBar() {
  const theme = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]')
  if (theme) theme.content = top()?.statusBar ?? '#ffffff'
}

/** The view that has the id, or a new one, which begins to load the address and isn't shown. */
export function openFrame(src: string, id: string, { width, height, statusbar }: WebviewStyle = {}): ScreenFrame {
  const used = open.get(id)
  if (used) return used
  const element = Object.assign(document.createElement('iframe'), {
    id,
    className: 'webview',
    src,
    allow: 'microphone; camera; autoplay; fullscreen',
  })
  Object.assign(element.style, { width, height })
  if (statusbar) element.style.borderTop = `var(--status-bar) solid ${statusbar.background}`
  const frame = new ScreenFrame(element, statusbar?.background)
  open.set(id, frame)
  screenElement().append(element)
  return frame
}

function address(app: WebviewApp, query: QueryInput = {}, hashRoute?: string) {
  const page = new URL(`hybrid/html/pages/${app}/index.html`, document.baseURI)
  for (const [key, value] of Object.entries(query)) if (value !== undefined) page.searchParams.set(key, String(value))
  if (hashRoute) page.hash = `/${hashRoute.replace(/^\//, '')}`
  return page.href
}

/** The web view as the document of the scope holds it. */
export const webviewFor = (scope: Scope, frame: Frame, id = frame.element.id): Webview => ({
  id,
  show: () => frame.show(),
  hide: () => frame.hide(),
  close: () => frame.close(),
  set: (name, value) => frame.set(name, value),
  call: (name, ...args) => frame.call(name, args),
  onClose: (run) => frame.onClose(run, scope),
})

export const webviewsFor = (scope: Scope): Webviews => {
  const webview = (frame?: Frame) => frame && webviewFor(scope, frame)
  return {
    get: (id) => webview(open.get(id)),
    top: () => webview(top()),
    create: (app, id, style, query) => webviewFor(scope, openFrame(address(app, query), id, style)),
    prefetch: (app) => prefetch(address(app)),
    address,
  }
}

/** What the document in a web view's window opens, ends with that document. */
export function scopeOf(window: Window): Scope {
  const document = new AbortController()
  frameOf(window)?.enter(document)
  window.addEventListener('pagehide', ({ persisted }) => persisted || document.abort())
  return { window, ended: document.signal }
}

/** The web view that runs in the window; for the app's own document one that does nothing. */
export function viewOf(window: Window): View {
  const frame = frameOf(window)
  const ready = loaded(window)
  return {
    inPhone: true,
    recovered: false,
    ready: () => ready,
    // a turn later: the view's own `ready` callers come first
    expose: (name, target) => void ready.then(() => setTimeout(() => frame?.expose(name, target))),
    onBack: (run) => void (frame && (frame.onBack = run)),
    post: (data) => frame?.hear(JSON.parse(JSON.stringify([data]))[0]),
    close: () => frame?.close(),
  }
}

/** The scripts of the page have run. */
const loaded = (window: Window) =>
  new Promise<void>((done) => {
    if (window.document.readyState === 'complete') return done()
    for (const event of ['DOMContentLoaded', 'load']) window.addEventListener(event, () => done(), { once: true })
  })
