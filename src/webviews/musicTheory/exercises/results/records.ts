import type { Paper } from '@/data/backend'
import { create } from '../../shared/requests'

/** Keeps a handed-in paper on the server. Never rejects. */
export async function createUserRecord(row: Paper): Promise<{ code: '000' | '0001'; data: [] }> {
  try {
    await create('yueliRecord', row)
    return { code: '000', data: [] }
  } catch {
    return { code: '0001', data: [] }
  }
}
