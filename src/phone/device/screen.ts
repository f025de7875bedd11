import { screenElement } from '../layers'
import type { Scope } from '../scope'
import { isTabletOf, model, simulated, type Sides } from './model'
import './screen.css'

type Orientation = 'portrait-primary' | 'landscape-primary'
type LockableOrientation = ScreenOrientation & { lock?(to: Orientation): Promise<void> }

let locked: Orientation | undefined
let full = false
const documents = new Set<Scope>()

/** The phone's screen, held upright. On a desktop the window is the screen, whatever its shape. */
export function screenSize(): [width: number, height: number] {
  if (!model().inHand) return [innerWidth, innerHeight]
  const sides = simulated() ? [innerWidth, innerHeight] : [screen.width, screen.height]
  return [Math.min(...sides), Math.max(...sides)]
}

export const statusBarHeight = () => model().statusBar ?? insets()[0]

const SIDES = ['top', 'right', 'bottom', 'left'] as const

/** What notch and home bar cover of the phone's sides as it is held, clockwise from above. */
function insets(): Sides {
  const { covered } = model()
  if (covered) return covered[innerWidth > innerHeight ? 1 : 0]
  const probe = document.documentElement.appendChild(document.createElement('div'))
  probe.style.padding = SIDES.map((side) => `env(safe-area-inset-${side}, 0px)`).join(' ')
  const style = getComputedStyle(probe)
  const sides = SIDES.map((side) => parseFloat(style.getPropertyValue(`padding-${side}`)) || 0) as Sides
  probe.remove()
  return sides
}

/** A tablet is held as its owner likes, so its pages are never kept upright. */
export function lockOrientation(to?: Orientation) {
  locked = to === 'portrait-primary' && isTablet() ? undefined : to
  lockForReal()
  arrange()
}

export async function setFullScreen(on: boolean) {
  full = on
  arrange()
  if (simulated()) return
  try {
    if (full && !document.fullscreenElement) {
      await document.documentElement.requestFullscreen({ navigationUI: 'hide' })
    }
    if (!full && document.fullscreenElement) await document.exitFullscreen()
  } catch {
    // iPhones have none, and a browser may want a tap first
  }
  lockForReal() // some phones lock in full screen only
}

async function lockForReal() {
  if (simulated()) return
  const orientation = screen.orientation as LockableOrientation | undefined
  try {
    if (locked) await orientation?.lock?.(locked)
    else orientation?.unlock()
  } catch {
    // then the screen element is turned
  }
}

/** Which way the screen element is turned, in degrees: only while the phone is held the other way. */
function turn() {
  const lies = innerWidth > innerHeight
  if (locked === 'landscape-primary' && !lies) return 90
  return locked === 'portrait-primary' && lies && model().inHand ? -90 : 0
}

function arrange() {
  const degrees = turn()
  const element = screenElement()
  element.classList.toggle('lying', degrees > 0)
  Object.assign(
    element.style,
    degrees
      ? {
          width: `${innerHeight}px`,
          height: `${innerWidth}px`,
          left: degrees > 0 ? '100%' : '0',
          top: degrees > 0 ? '0' : '100%',
          transform: `rotate(${degrees}deg)`,
          transformOrigin: '0 0',
        }
      : { width: '', height: '', left: '', top: '', transform: '', transformOrigin: '' },
  )
  const sides = insets()
  // the side that is shown on top lies at the phone's right when the screen is turned clockwise
  const first = (degrees / 90 + 4) % 4
  const covered = full ? 0 : degrees ? sides[first]! : statusBarHeight()
  for (const { window } of documents) {
    coverTop(window, covered)
    SIDES.forEach((side, i) => setLength(window, `--inset-${side}`, sides[(first + i) % 4]!))
  }
}

/** `--status-bar`: how much of the document lies under the phone's status bar. */
function coverTop(window: Window, covered: number) {
  const frame = window === self ? null : window.frameElement
  const top = frame ? frame.getBoundingClientRect().top + frame.clientTop : 0
  setLength(window, '--status-bar', Math.max(0, covered - top))
}

const setLength = ({ document }: Window, name: string, pixels: number) =>
  document.documentElement.style.setProperty(name, `${pixels}px`)

let tablet: boolean | undefined
export const isTablet = () => (tablet ??= isTabletOf(model().model, screenSize()[0]))

/** Gives the document the marks that its styles ask for. */
export function dress(scope: Scope) {
  if (!documents.size) {
    addEventListener('resize', arrange)
    // from one side to the other, with the notch
    screen.orientation?.addEventListener('change', arrange)
  }
  if (isTablet()) scope.window.document.documentElement.dataset.device = 'iPad'
  documents.add(scope)
  scope.ended.addEventListener('abort', () => documents.delete(scope))
  arrange()
}
