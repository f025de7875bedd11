import { reactive } from 'vue'
import { getBandWithUserId, getMemberListByBand } from '@/services/bands'
import { me } from '@/services/currentUser'
import { known } from '@/services/keptCopy'
import { useLoaded } from '@/ui'
import { partsOf } from './parts'

/** The band that the user leads, or else belongs to, with its parts; of several the one whose membership has changed last. */
export const useBand = () =>
  useLoaded(async () => {
    const { objectId, isTeacher } = me()
    const memberships = await known(getBandWithUserId(objectId))
    const membership = memberships.find(({ role }) => role === '0') ?? memberships[0]
    if (!membership) return { mayCreate: isTeacher }
    const { band, role } = membership
    // the creator is a member too, but of no part
    const { results } = await getMemberListByBand(band.objectId, ['1', '2'])
    return { band, role, parts: reactive(partsOf(band, results, role === '0')) }
  })
