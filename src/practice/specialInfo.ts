import { parseJSONStr } from '@/data/values'
import type { UserInfo } from '@/phone'
import { executeAll, selectSql } from './database'
import { signedInId } from './fragments'

const USER_INFO = 'USER_INFO'

/** The text under a label; empty when there is none. */
export async function _selectSpecialInfo(label: string) {
  const [row] = await selectSql<{ info: string }>('SELECT info FROM SPECIAL_INFO WHERE label = ?', [label])
  return row?.info ?? ''
}

const UPDATE =
  'INSERT INTO SPECIAL_INFO (label, info) VALUES (?, ?) ON CONFLICT (label) DO UPDATE SET info = excluded.info'

/** Several texts in one go: each on its own would cost a phone as much as all of them. */
export const updateSpecialInfos = (texts: [label: string, info: string][]) =>
  executeAll(texts.map((values) => ({ sql: UPDATE, values })))
export const updateSpecialInfo = (label: string, info: string) => updateSpecialInfos([[label, info]])

/** The profile of the user who signed in last and not out again: one, or none. */
export async function selectUserInfo(): Promise<UserInfo[]> {
  const user = parseJSONStr<UserInfo | null>(await _selectSpecialInfo(USER_INFO))
  return user?.userId ? [user] : []
}

/**
 * Whose the runs of the score page are; empty when nobody is signed in. A newcomer practises while the database is still on
 * its way.
 */
export const runOwnerId = async () => signedInId() ?? (await selectUserInfo())[0]?.userId ?? ''

export const insertUserInfo = (user: UserInfo) => updateSpecialInfo(USER_INFO, JSON.stringify(user))
export const deleteUserInfo = () => updateSpecialInfo(USER_INFO, '')
