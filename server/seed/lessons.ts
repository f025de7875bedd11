import type { Store } from '../backend/store'
import type { Media } from './media'

export function seedLessons(_store: Store, _media: Media) {}
