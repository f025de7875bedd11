import type { Store } from '../backend/store'
import type { Media } from './media'

export function seedRelations(_store: Store, _media: Media) {}
