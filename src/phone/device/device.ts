import { absent } from '../absent'
import type { Scope } from '../scope'
import type { PhoneSettings } from '../settings'
import type { Device } from './contract'

export const deviceFor = (_scope: Scope, _settings: PhoneSettings): Device => absent('device')
