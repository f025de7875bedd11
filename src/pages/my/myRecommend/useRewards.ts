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
    const [invited, brought] = await Promise.all([
      getAllFormUserByUserId(objectId, mobilePhoneNumber),
      getAllOrderByUserIdList(),
    ])
    applied.value = invited.data
    paid.value = brought.data
  }
  return {
    regNum: computed(() => applied.value ?? UNKNOWN),
    paidNum: computed(() => paid.value ?? UNKNOWN),
    classHour: computed(() => (paid.value === undefined ? UNKNOWN : HOURS_EACH * paid.value)),
    load,
  }
}
