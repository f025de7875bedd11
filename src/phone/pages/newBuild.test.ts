// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import type { Webview } from '..'
import { fakePhone } from '../fake'
import { openNewBuild } from './newBuild'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

const OWN = '/assets/index-old.js'
const OLD = `<script type="module" src="${OWN}"></script>`
const NEW = OLD.replace('old', 'new')

it.each([
  ['on a tab page it opens at once', NEW, true, false, 'confirm', [true, 0, 1]],
  ['over a piece that is played the user says yes', NEW, true, true, 'confirm', [true, 1, 1]],
  ['over a piece that is played the user says no', NEW, true, true, 'cancel', [true, 1, 0]],
  ['on a page with a form the back key dismisses it', NEW, false, false, 'dismissed', [true, 1, 0]],
  ['the same build is not opened again', OLD, true, false, 'confirm', [false, 0, 0]],
  ['without a network nothing is opened', undefined, true, false, 'confirm', [false, 0, 0]],
] as const)('%s', async (_case, served, isOnTab, isPlaying, choice, expected) => {
  const script = Object.assign(document.createElement('script'), { getAttribute: () => OWN })
  vi.spyOn(document, 'querySelector').mockReturnValue(script)
  vi.stubGlobal('fetch', async () => {
    if (!served) throw new TypeError('offline')
    return new Response(served)
  })
  const modal = vi.fn(async () => choice)
  fakePhone({ dialogs: { modal }, webviews: { top: () => (isPlaying ? ({} as Webview) : undefined) } })
  const reload = vi.fn()
  const isNew = await openNewBuild(isOnTab, reload)
  await Promise.resolve()
  expect([isNew, modal.mock.calls.length, reload.mock.calls.length]).toEqual(expected)
})
