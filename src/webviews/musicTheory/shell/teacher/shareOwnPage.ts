import { commonSharePage } from '../user/shareCard'

/** Sent on out of the messenger, a publisher leads colleagues to itself. */
export function shareOwnPage(desc: string) {
  const { href } = location
  void commonSharePage(desc, /[?&]shareType=/.test(href) ? href : `${href}&shareType=train`)
}
