import { calledAs } from '../../src/data/names'
import { hidPhoneNumber } from '../../src/data/values'
import type { Row, Store } from '../backend/store'

export type Profile = Row<'appUserInfo'>

/** Whose account is closed can't be met, though the rows are still there. */
export const isOpen = (store: Store, { bmob_owner_id }: Profile) => !store.get('_User', bmob_owner_id)?.isDestroy

export function openProfile(store: Store, id: string): Profile | undefined {
  const profile = store.get('appUserInfo', id)
  return profile && isOpen(store, profile) ? profile : undefined
}

/** Who signs in by a phone number. It may have other profiles from before. */
export function ownerOf(store: Store, phone: string): Profile | undefined {
  const [login] = store.find('_User', { where: { mobilePhoneNumber: phone }, limit: 1 })
  const profiles = store.find('appUserInfo', { where: { mobilePhoneNumber: phone }, order: 'createdAt' })
  const own = profiles.find(({ objectId }) => objectId === login?.vqUserRelated?.[0]?.objectId) ?? profiles[0]
  return own && isOpen(store, own) ? own : undefined
}

/** Tells the accounts of a family apart. */
export function accountName(profile: Profile) {
  const [name, number] = [calledAs(profile), hidPhoneNumber(profile.mobilePhoneNumber)]
  return name === number ? number : `${name}（${number}）`
}
