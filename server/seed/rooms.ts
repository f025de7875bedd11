import type { Store } from '../backend/store'
import type { Media } from './media'

export function seedRooms(_store: Store, _media: Media) {}
