import { getCrntUserId } from '../currentUser'
import { answer, get } from '../request'

/** Whether the staff have given the signed-in user the rights of a teacher. The app goes on with what it knew. */
export const hasTeacherRights = () =>
  answer(async () => {
    const { role } = await get('appUserInfo', getCrntUserId())
    return String(role) === '1'
  })
