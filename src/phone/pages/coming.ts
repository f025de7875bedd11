import { shallowRef } from 'vue'
import { arriving } from '../arriving'
import { addLayer, removeLayer } from '../layers'
import type { Route } from './page'

/** The page that was asked for, while its code is on its way. */
export const coming = shallowRef<{ route: Route; giveUp(): void }>()

/**
 * Waits for the code of a page. Answers nothing when people went back meanwhile, or somewhere else: only a `firm` page
 * comes all the same.
 */
export async function arrival<Code>(route: Route, code: Promise<Code>, firm: boolean): Promise<Code | undefined> {
  let giveUp = () => {}
  const givenUp = new Promise<undefined>((resolve) => {
    if (!firm) giveUp = () => resolve(undefined)
  })
  coming.value = { route, giveUp }
  const layer = firm ? undefined : addLayer({ onBack: giveUp })
  try {
    return await Promise.race([arriving(code), givenUp])
  } finally {
    coming.value = undefined
    if (layer) removeLayer(layer)
  }
}
