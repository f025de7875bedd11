import { absent } from '../absent'
import type { Scope } from '../scope'
import type { Dialogs } from './contract'

export const dialogsFor = (_scope: Scope): Dialogs => absent('dialogs')
