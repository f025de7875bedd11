import type { Row, Store } from '../backend/store'
import { PEOPLE } from './ofMessenger'
import { endSessionsOf } from './sessions'

/**
 * The messenger of a profile leads to no other one. Who has signed in by it elsewhere signs in anew: their phone would go
 * on as this person. Cloud rooms and theory papers, which are known by the messenger, stay with who made them.
 */
export function leadMessengerTo(store: Store, profile: string) {
  const { unionId, mobilePhoneNumber: phone } = store.get('appUserInfo', profile)!
  const others = store.all('appUserInfo', { unionId }).filter(({ objectId }) => objectId !== profile)
  if (others.length) freeMessenger(store, unionId, others)
  if (store.all('musicClassUser', { unionId }).length) return
  // their rooms from when it led to them before
  const [freed] = store.all('musicClassUser', { phone, unionId: '' })
  if (freed) store.update('musicClassUser', freed.objectId, { unionId })
}

function freeMessenger(store: Store, unionId: string | undefined, others: Row<'appUserInfo'>[]) {
  for (const { objectId, mobilePhoneNumber: phone, yueli } of others) {
    store.update('appUserInfo', objectId, { unionId: '' })
    for (const user of store.all('musicClassUser', { unionId, phone }))
      store.update('musicClassUser', user.objectId, { unionId: '' })
    const account = yueli && store.get('userApplication', yueli.objectId)
    if (account?.unionId !== unionId || account?.appUserInfo?.objectId !== objectId) continue
    // papers lie under the messenger's identity, or under the account
    store.update('userApplication', account.objectId, { unionId: '' })
    for (const paper of store.all('yueliRecord', { unionId }))
      store.update('yueliRecord', paper.objectId, { unionId: account.objectId })
  }
  const openId = PEOPLE.find((person) => person.unionId === unionId)?.openId
  if (openId) endSessionsOf(store, { openId })
}
