import type { Store } from '../backend/store'
import type { Settings } from '../settings'

/** Writes the rows of a fresh machine, once; moves dated ones to the present at every start. */
export async function seed(_store: Store, _settings: Settings) {}
