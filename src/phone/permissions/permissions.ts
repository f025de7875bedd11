import { absent } from '../absent'
import type { Scope } from '../scope'
import type { Permissions } from './contract'

export const permissionsFor = (_scope: Scope): Permissions => absent('permissions')
