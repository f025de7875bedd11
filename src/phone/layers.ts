/**
 * What lies on the screen, from bottom to top: pages and web views in the order in which they were shown, above them
 * dialogs. The back key goes to the uppermost.
 */
export interface Layer {
  /** For the element's `z-index`. */
  readonly z: number
  /** Takes the back key while this layer is the uppermost. */
  onBack(): void
  /** Back on this layer leaves the app: the entry page and the tab pages. */
  readonly leaves?: boolean
}

/** Where the dialogs begin. */
export const DIALOGS = 100_000
let layers: Layer[] = []
let count = 0
const listeners = new Set<() => void>()

function changed() {
  layers.sort((a, b) => a.z - b.z)
  for (const run of listeners) run()
}

/** Puts a layer on top of its kind. */
export function addLayer(layer: Omit<Layer, 'z'> & { dialog?: boolean }): Layer {
  const added: Layer = { leaves: layer.leaves, onBack: () => layer.onBack(), z: ++count + (layer.dialog ? DIALOGS : 0) }
  layers.push(added)
  changed()
  return added
}

export function removeLayer(layer: Layer) {
  layers = layers.filter((l) => l !== layer)
  changed()
}

export const topLayer = () => layers.at(-1)

/** Tells of every change of the stack; answers the removal. */
export function watchLayers(run: () => void) {
  listeners.add(run)
  return () => void listeners.delete(run)
}

/** The element that holds every page, web view and dialog; it is turned when a page wants the other orientation. */
export const screenElement = () => document.getElementById('screen') ?? document.body
