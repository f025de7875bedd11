import type { Store } from '../backend/store'
import type { Settings } from '../ground/settings'
import { givePasswords, seedAccounts } from './accounts'
import { seedCamps } from './camps'
import { seedDiscover } from './discover'
import { seedHomework } from './homework'
import { seedLessons } from './lessons'
import { seedLibrary, seedSongs } from './library'
import { seedMedia, type Media } from './media'
import { seedOrders } from './orders'
import { seedPractice } from './practice'
import { seedRecords } from './records'
import { seedRelations } from './relations'
import { seedRooms } from './rooms'
import { seedTheory } from './theory'

/** Each is written once into a store, in this order. What people change or delete afterwards stays so. */
const AREAS: Record<string, (store: Store, media: Media) => void> = {
  practice: seedPractice,
  library: seedLibrary,
  songs: seedSongs,
  discover: seedDiscover,
  camps: seedCamps,
  lessons: seedLessons,
  records: seedRecords,
  orders: seedOrders,
  homework: seedHomework,
  rooms: seedRooms,
  relations: seedRelations,
  theory: seedTheory,
}

/** Writes what the store has not been given yet; `--fresh` empties every table first. */
export async function seed(store: Store, settings: Settings) {
  store.together(() => {
    if (process.argv.includes('--fresh')) store.clear()
    const media = seedMedia(settings)
    const written = new Set(store.find('_Seeded').map(({ area }) => area))
    // a store from before the areas were remembered
    if (!written.size && store.find('_User', { limit: 1 }).length)
      for (const area of ['practice', 'library', 'discover']) written.add(area)
    seedAccounts(store)
    for (const [area, write] of Object.entries(AREAS)) {
      if (written.has(area)) continue
      write(store, media)
      store.create('_Seeded', { area })
    }
    givePasswords(store, settings)
  })
}
