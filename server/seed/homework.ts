import type { Store } from '../backend/store'
import type { Media } from './media'

export function seedHomework(_store: Store, _media: Media) {}
