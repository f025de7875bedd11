import type { PersonInfo } from '@/data/backend'
import { storage } from '@/phone'
import { useAppStore } from '@/store'
import { getCrntUserId } from '../currentUser'
import { answer, createOnce, pointer, update } from '../request'

/** Has the practice tab ask for what the profile lacks, unless the question was answered or declined on this phone. */
export function offerPersonDialog() {
  const app = useAppStore()
  const { name, reference } = app.userInfo.personInfo ?? {}
  const isKnown = Boolean(name && reference)
  app.set_showPersonDialog(!isKnown && storage.get('hasPersonDialogFlag') !== 'true')
}

/** The question is never asked again on this phone. */
export function endPersonDialog() {
  storage.set('hasPersonDialogFlag', 'true')
  useAppStore().set_showPersonDialog(false)
}

/** Stores what users tell about themselves, in a row of its own and in their profile. */
export const savePersonInfo = (userId: string, personInfo: PersonInfo) =>
  answer(async () => {
    const appUserInfo = pointer('appUserInfo', userId)
    const { objectId } = await createOnce('musicRefererInfo', { ...personInfo, appUserInfo }, { appUserInfo })
    // it may have been there before
    await update('musicRefererInfo', objectId, personInfo)
    await update('appUserInfo', userId, { personInfo, musicRefererInfo: pointer('musicRefererInfo', objectId) })
    const app = useAppStore()
    if (getCrntUserId() === userId) app.setUserInfo({ ...app.userInfo, personInfo })
    return personInfo
  })
