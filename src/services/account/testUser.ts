import { isDevelop } from '@/data/config'
import { pages } from '@/phone'
import { useAppStore } from '@/store'
import { Toast } from '../feedback'
import { get, type BackendError } from '../request'
import { userInfoOf } from './profile'
import { HOME_PATH } from './session'

/** Shows the app as another user sees it. The login and the copy for the next start stay the developer's. */
export async function switchTestUser(profileId: string) {
  if (!isDevelop()) return
  try {
    useAppStore().setUserInfo(userInfoOf(await get('appUserInfo', profileId)))
    await pages.switchTab(HOME_PATH)
  } catch (error) {
    Toast('none', (error as BackendError).code === 101 ? '未查找到该用户' : '切换用户失败失败')
  }
}
