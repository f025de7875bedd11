import type { Store } from '../backend/store'
import type { Settings } from '../ground/settings'
import type { Users } from '../people/users'
import type { TakeFrom } from './guests'

/** What every folder of routes is given. */
export interface Around {
  store: Store
  settings: Settings
  users: Users
  takeFrom: TakeFrom
}
