import { absent } from '../absent'
import type { Database } from './contract'

export const openDatabase = async (): Promise<Database> => absent('database')
