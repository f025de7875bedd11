import { topLayer, watchLayers } from '../layers'

interface State {
  /** As the router writes them: the addresses behind this one and ahead of it. */
  back?: string | null
  forward?: string | null
  /** The next entry shows the same screen, as long as no other was opened from here. */
  isDoubled?: boolean
}

/**
 * For a page alone in a browser: the browser's back button closes an open dialog and stays. The browser has left the entry by
 * then, and returns there first: whoever hears the answer may change the address.
 */
export function serveBrowserBack() {
  let isReturning = false

  watchLayers(() => {
    const state: State | null = history.state
    if (!topLayer() || state?.back) return
    // the first screen has nothing behind it from where this page could return
    history.replaceState({ ...state, forward: null, isDoubled: true }, '')
    history.pushState({ ...state, isDoubled: false, back: location.href }, '')
  })

  function onPop(event: PopStateEvent) {
    const state: State | null = event.state
    if (isReturning) {
      isReturning = false
      topLayer()?.onBack()
    } else if (!state) {
      return // an address that was typed in
    } else if (topLayer()) {
      isReturning = true
      history.forward()
    } else if (state.isDoubled && !state.forward) {
      history.back()
    } else {
      return
    }
    event.stopImmediatePropagation()
  }
  // ahead of the page's router
  addEventListener('popstate', onPop, { capture: true })
}
