import { absent } from '../absent'
import type { Scope } from '../scope'
import type { Events } from './contract'

export const eventsFor = (_scope: Scope): Events => absent('events')
