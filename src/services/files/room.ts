import { files } from '@/phone'
import { makingRoom } from '@/practice'

/** More than a score with its picture takes. */
const ENOUGH = 1_000_000
const PROBE = '_temp/room'

/** What to tell people whose file didn't come: `otherwise`, unless their phone is full and has nothing that can go. */
export async function whyNotFetched(otherwise: string) {
  try {
    await makingRoom(() => files.write(PROBE, new Blob([new Uint8Array(ENOUGH)])))
    await files.remove(PROBE)
    return otherwise
  } catch {
    return '手机空间不足，请清理后重试'
  }
}
