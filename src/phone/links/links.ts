import { absent } from '../absent'
import type { Scope } from '../scope'
import type { Links } from './contract'

export const linksFor = (_scope: Scope): Links => absent('links')
