import { pointer } from '../../../src/data/backend'
import { OFFICIAL_CAMP, REWARDED } from '../../../src/data/camps'
import type { Row, Store } from '../../backend/store'

/**
 * How many friends somebody has brought: after the invitation they have paid enough for lessons of the official camp. Who
 * had paid before doesn't count.
 */
export function friendsBrought(store: Store, inviters: Row<'appUserInfo'>[]): number {
  const formUser = { $in: inviters.map(({ objectId }) => pointer('appUserInfo', objectId)) }
  const invitations = store.all('auditionClass', { formUser, type: 'orvo-invitation-gift' })
  const since = new Map(invitations.map(({ phone, createdAt }) => [phone, createdAt]))
  const friends = store.all('appUserInfo', { mobilePhoneNumber: { $in: [...since.keys()] } })
  const hasCome = ({ objectId, mobilePhoneNumber }: Row<'appUserInfo'>) => {
    // nobody invites themselves, also under another profile
    if (inviters.some((inviter) => inviter.mobilePhoneNumber === mobilePhoneNumber)) return false
    const orders = store.all('musicClassOrder', {
      appUserInfo: pointer('appUserInfo', objectId),
      payTarget: 'tolv-course',
      cash_fee: { $gt: 0 },
    })
    return (
      orders.every(({ createdAt }) => createdAt >= since.get(mobilePhoneNumber)!) &&
      orders.some((order) => order.cash_fee > REWARDED && isOfficial(store, order))
    )
  }
  return new Set(friends.filter(hasCome).map(({ mobilePhoneNumber }) => mobilePhoneNumber)).size
}

function isOfficial(store: Store, { courseRelation }: Row<'musicClassOrder'>) {
  const chosen = store.get('selectedCourse', courseRelation.objectId)
  return store.get('course', chosen?.course.objectId ?? '')?.camp.objectId === OFFICIAL_CAMP.objectId
}
