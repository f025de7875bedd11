import { dialogs, pages } from '@/phone'
import { HOME_PATH, loginSuccessOnceProc, tolvUserRegister } from '@/services/account'
import { hideLoad, showLoad } from '@/services/notices'
import { deleteUserInfo } from '@/services/practiceData'
import { useAppStore } from '@/store'
import { textOf } from './failures'

/** No tap gets through while it runs. */
export async function covered<T>(run: () => Promise<T>) {
  showLoad()
  try {
    return await run()
  } finally {
    hideLoad()
  }
}

/** Whoever has just signed in begins on the first tab. */
export async function enterApp(greeting?: string) {
  await loginSuccessOnceProc()
  await pages.relaunch(HOME_PATH)
  if (greeting) dialogs.toast(greeting)
}

/** A new account, or a known phone that the messenger's user proves to be theirs. */
export const signUp = (...[user, account, code, greeting]: [...Parameters<typeof tolvUserRegister>, string]) =>
  covered(async () => {
    const profile = await tolvUserRegister(user, account, code).catch((failure) => dialogs.toast(textOf(failure)))
    if (profile) await enterApp(greeting)
  })

/** The next start finds nobody signed in. */
export function signOut() {
  useAppStore().logout()
  return deleteUserInfo()
}
