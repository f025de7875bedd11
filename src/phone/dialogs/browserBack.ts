import { topLayer, watchLayers } from '../layers'

interface State {
  /** As the router writes it: the address behind this one. */
  back?: string | null
  /** This entry was made for a dialog, and has the address of the one below. */
  spare?: true
}

/**
 * For a page alone in a browser: the browser's back button closes an open dialog and stays. Where another screen lies behind,
 * the browser has left the entry by then and returns there first: whoever hears the answer may change the address. Where
 * nothing lies behind, the dialog has an entry of its own.
 */
export function serveBrowserBack() {
  const current = () => (history.state ?? {}) as State
  let wasOnSpare = !!current().spare
  let isReturning = false

  watchLayers(() => {
    const { back, spare } = current()
    if (!topLayer() || back || spare) return
    history.replaceState(current(), '')
    history.pushState({ ...current(), spare: true }, '')
    wasOnSpare = true
  })

  function onPop(event: PopStateEvent) {
    const state = event.state as State | null
    // an address that was typed in
    if (!state) return
    const hasLeftSpare = wasOnSpare && !state.spare && !state.back
    wasOnSpare = !!state.spare
    if (!hasLeftSpare && !isReturning && !topLayer()) return

    event.stopImmediatePropagation()
    if (hasLeftSpare && !topLayer()) return history.back()
    isReturning = !hasLeftSpare && !isReturning
    if (isReturning) history.forward()
    else topLayer()?.onBack()
  }
  // ahead of the page's router
  addEventListener('popstate', onPop, { capture: true })
}
