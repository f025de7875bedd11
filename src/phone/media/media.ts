import { absent } from '../absent'
import type { Files } from '../files/contract'
import type { Scope } from '../scope'
import type { Media } from './contract'

export const mediaFor = (_scope: Scope, _files: Files): Media => absent('media')
