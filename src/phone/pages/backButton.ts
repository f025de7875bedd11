import { topLayer, watchLayers } from '../layers'

/** Whether back closes something and stays in the app. */
function staysInside() {
  const top = topLayer()
  return !!top && !top.leaves
}

/** The browser's history has one entry more while back stays in the app. */
const onExtraEntry = () => (history.state as { inside?: true } | null)?.inside === true

/**
 * Makes the browser's back button the back key of the phone: leaving the extra entry is a press, and the app returns
 * there as long as back has something to close. `onAddress` hears of an address that was changed by hand.
 */
export function watchBackButton(onAddress: () => void, signal: AbortSignal) {
  let address = location.hash
  /** Runs while the browser is on its way to another entry. */
  let walking: ReturnType<typeof setTimeout> | undefined

  function follow() {
    if (signal.aborted || walking || staysInside() === onExtraEntry()) return
    if (staysInside()) history.pushState({ inside: true }, '')
    else walk(-1)
  }

  function walk(steps: 1 | -1) {
    history.go(steps)
    // a frame that has been removed can leave an entry behind, and passing that raises no event
    walking = setTimeout(arrive, 500)
  }

  function arrive() {
    clearTimeout(walking)
    walking = undefined
    follow()
  }

  function press() {
    walking = setTimeout(() => {
      // forward again rather than a new entry: browsers skip entries that were made without a tap
      if (staysInside()) walk(1)
      else arrive()
    })
    topLayer()?.onBack()
  }

  function onPop() {
    if (location.hash !== address) {
      address = location.hash
      onAddress()
    } else if (walking || onExtraEntry()) {
      arrive()
    } else {
      press()
    }
  }

  addEventListener('popstate', onPop, { signal })
  const stop = watchLayers(() => setTimeout(follow))
  signal.addEventListener('abort', stop)
}
