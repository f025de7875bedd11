import { computed, ref } from 'vue'
import { getAllFormUserByUserId, getAllOrderByUserIdList } from '@/services/camps'
import { me } from '@/services/currentUser'

/** What the user's invitations have brought; all zero until it is known. */
export function useRewards() {
  const regNum = ref(0)
  const paidNum = ref(0)

  async function load() {
    const { objectId, mobilePhoneNumber } = me()
    const { data: invited = [], sum } = await getAllFormUserByUserId(objectId, mobilePhoneNumber)
    regNum.value = sum
    const applicants = invited.flatMap(({ phone, createdAt }) =>
      phone ? [{ mobilePhoneNumber: phone, createdAt }] : [],
    )
    paidNum.value = (await getAllOrderByUserIdList(applicants)).sum
  }
  return { regNum, paidNum, classHour: computed(() => 2 * paidNum.value), load }
}
