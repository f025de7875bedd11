import { findAndCount, refusalOf, TOO_MUCH } from '../request'

/**
 * How many logins, or profiles, a phone has. Nothing where too many have asked behind the same address: whoever goes on
 * learns it at the next step.
 */
export async function countOf(table: '_User' | 'appUserInfo', phone: string): Promise<number | undefined> {
  try {
    return (await findAndCount(table, { where: { mobilePhoneNumber: phone }, limit: 0 })).count
  } catch (failure) {
    if (refusalOf(failure) === TOO_MUCH) return undefined
    throw failure
  }
}
