import type { Store } from '../backend/store'
import type { Media } from './media'

export function seedCamps(_store: Store, _media: Media) {}
