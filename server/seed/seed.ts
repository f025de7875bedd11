import type { Store } from '../backend/store'
import type { Settings } from '../settings'
import { seedAccounts } from './accounts'
import { seedDiscover } from './discover'
import { seedLibrary } from './library'
import { seedMedia } from './media'
import { seedPractice } from './practice'

/** Writes the rows of a fresh machine, once; `--fresh` empties every table first. */
export async function seed(store: Store, settings: Settings) {
  store.together(() => {
    if (process.argv.includes('--fresh')) store.clear()
    else if (store.find('_User', { limit: 1 }).length) return
    const media = seedMedia(settings)
    seedAccounts(store, settings)
    seedPractice(store)
    seedLibrary(store, media)
    seedDiscover(store, media)
  })
}
