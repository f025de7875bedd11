import type { IdleTimer } from './idleTimer'
import type { Modes } from './modes'
import type { Review } from './review'
import type { PageState } from './state'
import type { Studio } from './studio'
import type { TapLock } from './tapLock'
import type { Visit } from './visit'

/** What the score page is made of; each part names those that it needs. */
export interface PageParts {
  studio: Studio
  state: PageState
  modes: Modes
  visit: Visit
  review: Review
  idle: IdleTimer
  tapLock: TapLock
}
