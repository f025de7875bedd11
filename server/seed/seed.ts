import type { Store } from '../backend/store'
import type { Settings } from '../settings'
import { givePasswords, seedAccounts } from './accounts'
import { seedDiscover } from './discover'
import { seedLibrary } from './library'
import { seedMedia } from './media'
import { seedPractice } from './practice'

/** Writes the rows of a fresh machine, once; `--fresh` empties every table first. */
export async function seed(store: Store, settings: Settings) {
  store.together(() => {
    if (process.argv.includes('--fresh')) store.clear()
    if (!store.find('_User', { limit: 1 }).length) {
      const media = seedMedia(settings)
      seedAccounts(store)
      seedPractice(store, media)
      seedLibrary(store, media)
      seedDiscover(store, media)
    }
    givePasswords(store, settings)
  })
}
