import { absent } from '../absent'
import type { Files } from '../files/contract'
import type { Scope } from '../scope'
import type { PhoneSettings } from '../settings'
import type { Messenger } from './contract'

export const messengerFor = (_scope: Scope, _files: Files, _settings: PhoneSettings): Messenger => absent('messenger')
