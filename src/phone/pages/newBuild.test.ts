// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import { fakePhone } from '../fake'
import { openNewBuild } from './newBuild'

// Stubbed globals and spies are undone separately; neither call does the work of the other.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

const OWN = '/assets/index-old.js'
const OLD = `<script type="module" src="${OWN}"></script>`
const NEW = OLD.replace('old', 'new')

/** What happens: whether it was outdated, how often the user is asked, whether the new build is opened. */
type Outcome = [isNew: boolean, asked: number, opened: boolean]
/**
 * Name of the case, the page the server sends (`undefined`: offline), `isFree`, whether a frame is
 * open, the user's choice, the outcome, and the type of navigation, "navigate" if left out.
 */
type Case = [string, string | undefined, boolean, boolean, string, Outcome, string?]

it.each<Case>([
  ['on a tab page it opens at once', NEW, true, false, 'confirm', [true, 0, true]],
  ['on a tab page that was reloaded for it the user is asked', NEW, true, false, 'cancel', [true, 1, false], 'reload'],
  ['over a piece that is played the user says yes', NEW, true, true, 'confirm', [true, 1, true]],
  ['over a piece that is played the user says no', NEW, true, true, 'cancel', [true, 1, false]],
  ['on a page with a form the back key dismisses it', NEW, false, false, 'dismissed', [true, 1, false]],
  ['the same build is not opened again', OLD, true, false, 'confirm', [false, 0, false]],
  ['without a network nothing is opened', undefined, true, false, 'confirm', [false, 0, false]],
])('%s', async (_case, served, isFree, isPlaying, choice, expected, opened) => {
  // The script is never put into the document, so nothing tries to load it.
  const script = Object.assign(document.createElement('script'), { getAttribute: () => OWN })
  vi.spyOn(document, 'querySelector').mockReturnValue(script)
  vi.stubGlobal('fetch', async () => {
    if (!served) throw new TypeError('offline')
    return new Response(served)
  })
  const modal = vi.fn(async () => choice as 'confirm')
  fakePhone({ dialogs: { modal } })
  // `openNewBuild` reads only the length: 1 stands for an open frame, 0 for none.
  vi.stubGlobal('frames', { length: Number(isPlaying) })
  vi.spyOn(performance, 'getEntriesByType').mockReturnValue([
    { type: opened ?? 'navigate' } as unknown as PerformanceEntry,
  ])
  const reload = vi.fn()
  // a page and what belongs to it fail together
  const [isNew] = await Promise.all([1, 2].map(() => openNewBuild(isFree, reload)))
  // The choice is handled in a `then` that `openNewBuild` does not wait for; this gives it a turn
  // before the count.
  await Promise.resolve()
  // Two calls ran side by side, yet `asked` is at most 1. When no question is needed both reload,
  // so only whether it happened is compared.
  expect([isNew, modal.mock.calls.length, reload.mock.calls.length > 0]).toEqual(expected)
})
