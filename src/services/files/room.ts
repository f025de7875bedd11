import { files } from '@/phone'

/** More than a score with its picture takes. */
const ENOUGH = 1_000_000
const PROBE = '_temp/room'

/** What to tell people whose file didn't come: `otherwise`, unless it is their phone that is full. */
export async function whyNotFetched(otherwise: string) {
  try {
    await files.write(PROBE, new Blob([new Uint8Array(ENOUGH)]))
    await files.remove(PROBE)
    return otherwise
  } catch {
    return '手机空间不足，请清理后重试'
  }
}
