import { login } from '@/backend/send'
import { upload } from '@/phone'
import { BASE_URL } from '../request'

/** Sends a file to the makers' file service. */
export function toFileService(route: 'ali_file' | 'ali_file_sqlite', file: string) {
  const form = { fields: [['logo', 'logo']] as [string, string][], file, field: 'image' }
  return upload(`${BASE_URL}/tolvFileProxy/${route}`, form, { timeout: 50_000, headers: login() }).finished
}

/** Files of any kind. Answers the address in the makers' file service, or "Fail". */
export async function uploadFileToOss(path: string): Promise<string> {
  const { status, text } = await toFileService('ali_file', path)
  if (status !== 200) return 'Fail'
  try {
    return JSON.parse(text).url || 'Fail'
  } catch {
    return 'Fail'
  }
}
