import { absent } from '../absent'
import type { Files } from '../files/contract'
import type { Scope } from '../scope'
import type { PhoneSettings } from '../settings'
import type { Plugins } from './contract'

export const pluginsFor = (_scope: Scope, _files: Files, _settings: PhoneSettings): Plugins => absent('plugins')
