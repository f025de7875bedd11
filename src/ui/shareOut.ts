import { dialogs, messenger, type Scene, type Shared } from '@/phone'

/**
 * Hands something to the messenger, and answers whether it was sent. A failure is told, but to nobody who has only changed
 * their mind.
 */
export async function shareOut(what: Shared, scene: Scene, texts: { failed?: string; missing?: string } = {}) {
  try {
    await messenger.share(what, scene)
    return true
  } catch (error) {
    const { code } = Object(error)
    if (code === 'cancelled') return false
    console.error('not shared:', error)
    const { failed = '分享失败', missing = failed } = texts
    dialogs.toast(code === 'missing' ? missing : failed)
    return false
  }
}
