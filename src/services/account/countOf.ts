import { findAndCount } from '../request'

/** How many logins, or profiles, a phone has. */
export async function countOf(table: '_User' | 'appUserInfo', phone: string) {
  const { count } = await findAndCount(table, { where: { mobilePhoneNumber: phone }, limit: 0 })
  return count
}
