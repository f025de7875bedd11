import { WEB_HOST } from '@/data/config'
import { request } from '@/phone'

/** Protected films and sounds open only through an address that the makers' file service has signed. */
export async function getOssSafeUrlByUrl(url: string): Promise<string> {
  const { status, data } = await request({ url: `${WEB_HOST}/tolvFileProxy/getOssSafeUrlByUrl`, data: { url } })
  if (status === 200 && typeof data === 'string' && data.includes('OSSAccessKeyId')) return data
  throw new Error(`no signed address, status ${status}`)
}
