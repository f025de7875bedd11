import type { Scope } from '../scope'
import { coverWhileLate } from './late'
import { isAppPage, showMissing } from './missing'

type Target = Record<string, unknown>
interface Waiting {
  name: string
  run(target: Target, member: string): unknown
}

const frames = new Map<Element, Frame>()

/** The web view whose document runs in the window. */
export const frameOf = (window: Window) => window.frameElement && frames.get(window.frameElement)

/** One web view: the names that its document exposes, the calls that wait for them, and who wants to hear its end. */
export class Frame {
  closed = false
  onBack?: () => void
  private document?: AbortController
  private targets = new Map<string, Target>()
  private waiting: Waiting[] = []
  private closers = new Set<{ run(): void; ended: AbortSignal }>()
  private uncover: () => void

  constructor(
    readonly element: HTMLIFrameElement,
    readonly hear: (data: unknown) => void = () => {},
  ) {
    frames.set(element, this)
    this.uncover = coverWhileLate(element)
    element.addEventListener('load', () => {
      // what reads the screen aloud says it; nobody may look into a page of another address
      element.title = element.contentDocument?.title || '网页'
      this.uncover()
      // an app's page has reached the phone by now, or it isn't there
      if ((this.document?.signal.aborted ?? true) && isAppPage(element)) showMissing(element)
    })
  }

  show() {
    this.element.style.visibility = ''
  }

  hide() {
    this.element.style.visibility = 'hidden'
  }

  close() {
    if (this.closed) return
    this.closed = true
    frames.delete(this.element)
    this.uncover()
    this.element.remove()
    this.leave()
    this.waiting = []
    // the microtask begins when the closing call, wherever it came from, has returned
    queueMicrotask(() => {
      for (const { run, ended } of this.closers) if (!ended.aborted) attempt('onClose', run)
    })
  }

  /** A document has begun in the frame; one that was there before it is gone. */
  enter(document: AbortController) {
    this.uncover()
    this.leave()
    this.document = document
  }

  private leave() {
    this.document?.abort()
    this.targets.clear()
    this.onBack = undefined
  }

  expose(name: string, target: object) {
    this.targets.set(name, target as Target)
    this.runWaiting()
  }

  set(name: string, value: unknown) {
    const text = JSON.stringify([value])
    this.reach(name, (target, member) => ([target[member]] = this.parse(text)))
  }

  call(name: string, args: unknown[]) {
    const text = JSON.stringify(args)
    this.reach(name, (target, member) => (target[member] as (...args: unknown[]) => unknown)(...this.parse(text)))
  }

  onClose(run: () => void, { ended }: Scope) {
    const closer = { run, ended }
    this.closers.add(closer)
    return () => void this.closers.delete(closer)
  }

  /** With the document's own JSON, so that its lists and records are of its own kind. */
  private parse(text: string) {
    const { JSON } = this.element.contentWindow as Window & typeof globalThis
    return JSON.parse(text) as unknown[]
  }

  private reach(name: string, run: Waiting['run']) {
    if (this.closed) return
    this.waiting.push({ name, run })
    this.runWaiting()
  }

  /** What a call asks for in its turn comes after those that wait already. */
  private runWaiting() {
    for (let i = 0; i < this.waiting.length;) {
      const { name, run } = this.waiting[i]!
      const dot = name.lastIndexOf('.')
      const target = this.targets.get(name.slice(0, dot))
      if (!target) {
        i++
        continue
      }
      this.waiting.splice(i, 1)
      attempt(name, () => run(target, name.slice(dot + 1)))
    }
  }
}

async function attempt(what: string, run: () => unknown) {
  try {
    await run()
  } catch (error) {
    console.error(`web view, ${what}:`, error)
  }
}
