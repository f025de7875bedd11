import { getBandWithUserId, getMemberListByBand } from '@/services/bands'
import { getCrntUserId, getCrntUserRole } from '@/services/currentUser'
import { known } from '@/services/keptCopy'
import { useLoaded } from '@/ui'
import { partsOf } from './parts'

/** The band that the user belongs to, with its parts; of several the one whose membership has changed last. */
export const useBand = () =>
  useLoaded(async () => {
    const [membership] = await known(getBandWithUserId(getCrntUserId()))
    if (!membership) return { mayCreate: getCrntUserRole() === '1' }
    const { band, role } = membership
    // the creator is a member too, but of no part
    const { results } = await getMemberListByBand(band.objectId, ['1', '2'])
    return { band, role, parts: partsOf(band.partList, results, role === '0') }
  })
