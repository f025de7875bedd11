import { reactive } from 'vue'
import { MESSENGER_APP_ID, MESSENGER_AUTH_URL, WEB_HOST } from '@/data/config'
import type { TheoryUser } from '@/data/backend'
import type { ServiceResult } from '@/data/result'
import { errorJSON } from '@/data/values'
import { ownStore } from '@/phone'
import { bmobHttpAjax, createOnce } from '../../shared/requests'
import { makeRoom } from '../../shared/store'
import { messengerUser, type MessengerUser } from './messengerUser'

/** Somebody who came by the messenger. */
export type Account = Pick<TheoryUser, 'unionId' | 'appTag' | 'nickName' | 'avatarUrl'> & { objectId: string }

const appTag = 'AI_YUELI_Vexa'
const kept = ownStore('theory')
/** Who is signed in; `info` is empty for nobody. */
export const user = reactive({ info: {} as Partial<Account> })

type Known = MessengerUser & { unionid: string }
const isKnown = (person: MessengerUser): person is Known => !!person.unionid

function save(account: Account) {
  makeRoom(() => kept.set(appTag, JSON.stringify(account)))
  user.info = account
}

/** Who was signed in the last time. */
export function loadUserInfo() {
  try {
    const account = JSON.parse(kept.get(appTag) ?? '{}') as Partial<Account>
    user.info = account.objectId ? account : {}
  } catch (error) {
    console.error('the account can’t be read:', error)
    user.info = {}
  }
}

async function findAccount({ unionid: unionId }: Known): Promise<Account | undefined> {
  // no more than is needed: the row also has a phone number
  const query = { where: { unionId, appTag }, keys: 'objectId,nickName,avatarUrl,unionId,appTag' }
  const { results } = await bmobHttpAjax<{ results: Account[] }>('classes/userApplication', 'GET', query)
  const [account] = results
  if (account) save(account)
  return account
}

/** Nobody has signed in to the messenger. */
export const NOBODY = '0001'
/** They have no account here yet. */
export const NEW_HERE = '0002'
/** The messenger tells nothing that an account could be known by. */
export const NAMELESS = '0004'

export async function getUserInfoFromCookie(): Promise<ServiceResult<Account>> {
  try {
    const person = await messengerUser()
    if (!person) return { code: NOBODY, info: 'get wechat user info error' }
    if (!isKnown(person)) return { code: NAMELESS, info: 'the messenger user has no unionid' }
    const data = await findAccount(person)
    return data
      ? { code: '0000', info: 'get user info success', data }
      : { code: NEW_HERE, info: "user didn't register..." }
  } catch (error) {
    return { code: '0003', info: `request error ${errorJSON(error)}` }
  }
}

/** Finds the account of the messenger's user, or makes it. */
export async function registeUserWithoutPhone(): Promise<ServiceResult<Account>> {
  try {
    const person = await messengerUser()
    if (!person || !isKnown(person)) return { code: NOBODY, info: 'get wechat user info error' }
    const data = (await findAccount(person)) ?? (await register(person))
    return { code: '0000', info: 'register user success', data }
  } catch (error) {
    return { code: '0001', info: `request error ${errorJSON(error)}` }
  }
}

async function register({ unionid, nickname, headimgurl, sex, city, province, country }: Known) {
  const [, scene] = /[?&]scene=([^&#]+)/.exec(location.href) ?? []
  const row: TheoryUser = {
    unionId: unionid,
    appTag,
    nickName: nickname,
    avatarUrl: headimgurl,
    gender: `${sex}`,
    city,
    province,
    country,
    ...(scene && { scene: decodeURIComponent(scene) }),
  }
  const account = { ...row, ...(await createOnce('userApplication', row, { unionId: unionid, appTag })) }
  save(account)
  return account
}

/** Leaves for the messenger, which asks who is there and comes back to this place. */
export function toH5Login() {
  const back = `${WEB_HOST}/webLogin/getWechatUserInfo?go=${encodeURIComponent(location.href)}`
  const query = `appid=${MESSENGER_APP_ID}&redirect_uri=${encodeURIComponent(back)}&response_type=code&scope=snsapi_userinfo&state=STATE`
  location.assign(`${MESSENGER_AUTH_URL}?${query}#wechat_redirect`)
}
