import type { Store } from '../backend/store'
import type { Media } from './media'

export function seedRecords(_store: Store, _media: Media) {}
