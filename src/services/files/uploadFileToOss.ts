import { login } from '@/backend/send'
import { upload } from '@/phone'
import { BASE_URL } from '../request'

/** Files of any kind. Answers the address in the makers' file service, or "Fail". */
export async function uploadFileToOss(path: string): Promise<string> {
  const form = { fields: [['logo', 'logo']] as [string, string][], file: path, field: 'image' }
  const options = { timeout: 50_000, headers: login() }
  const { status, text } = await upload(`${BASE_URL}/tolvFileProxy/ali_file`, form, options).finished
  if (status !== 200) return 'Fail'
  try {
    return JSON.parse(text).url || 'Fail'
  } catch {
    return 'Fail'
  }
}
