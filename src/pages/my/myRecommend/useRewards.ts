import { computed, ref } from 'vue'
import { getAllFormUserByUserId, getAllOrderByUserIdList } from '@/services/camps'
import { me } from '@/services/currentUser'

const HOURS_EACH = 2
/** Nobody takes it for none, as a 0 would be. */
const UNKNOWN = '-'

/** What the user's invitations have brought. */
export function useRewards() {
  const applied = ref<number>()
  const paid = ref<number>()

  async function load() {
    const { objectId, mobilePhoneNumber } = me()
    const { data: invited, sum } = await getAllFormUserByUserId(objectId, mobilePhoneNumber)
    if (!invited) return
    applied.value = sum
    const applicants = invited.flatMap(({ phone, createdAt }) =>
      phone ? [{ mobilePhoneNumber: phone, createdAt }] : [],
    )
    paid.value = (await getAllOrderByUserIdList(applicants)).sum
  }
  return {
    regNum: computed(() => applied.value ?? UNKNOWN),
    paidNum: computed(() => paid.value ?? UNKNOWN),
    classHour: computed(() => (paid.value === undefined ? UNKNOWN : HOURS_EACH * paid.value)),
    load,
  }
}
