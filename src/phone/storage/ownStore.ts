import { absent } from '../absent'
import type { OpenOwnStore } from './contract'

export const ownStore: OpenOwnStore = (app) => absent(app)
