import type { Profile } from '../../src/data/backend'
import { fits, hashed } from '../backend/passwords'
import type { Store } from '../backend/store'
import type { Settings } from '../settings'
import { pointer, rowId } from './ids'
import { PEOPLE } from './people'

interface Account {
  phone: string
  who: string
  /** Absent: a login whose first sign-in makes its profile. */
  profile?: { id: string; avatar: string } & Pick<Profile, 'nickName' | 'role'>
  /** A profile that waits for its login. */
  withoutLogin?: boolean
  isDestroy?: boolean
}

const person = (id: string, nickName: string, instrument: string, role: Profile['role'] = '2') => ({
  id,
  nickName,
  role,
  avatar: `/static/musician/${instrument}.png`,
})

/** Who can sign in on a fresh machine; the list is printed at the start. */
export const ACCOUNTS: Account[] = [
  { phone: '13800000001', who: '林老师, teacher', profile: person('teacher001', '林老师', 'Violin', '1') },
  { phone: '13800000002', who: '小雨, student', profile: person('student001', '小雨', 'Flute') },
  { phone: '13800000003', who: '周团长, teacher', profile: person('teacher002', '周团长', 'Trombone', '1') },
  { phone: '13800000004', who: '何管理', profile: person('manager001', '何管理', 'Piano') },
  { phone: '13800000005', who: '小陈, teacher', profile: person('service001', '小陈', 'Clarinet', '1') },
  { phone: '13800000006', who: '新同学', profile: person('student002', '新同学', 'Saxophone') },
  {
    phone: '13800000007',
    who: '旧用户, cancelled',
    profile: person('student003', '旧用户', 'Oboe'),
    isDestroy: true,
  },
  {
    phone: '13800000008',
    who: '小安, a profile without login',
    profile: person('student004', '小安', 'Trumpet'),
    withoutLogin: true,
  },
  { phone: '13800000009', who: '王老师, teacher', profile: person('teacher003', '王老师', 'Trumpet', '1') },
  { phone: '13800000010', who: '小北, student', profile: person('student005', '小北', 'Clarinet') },
  { phone: '13800000011', who: '小南, student', profile: person('student006', '小南', 'Cello') },
  { phone: '13800000012', who: 'a login without profile' },
]

/** Users who have told about themselves, so the app doesn't ask them. */
type Told = [reference: string, musician: string, from: string]
const TOLD: Record<string, Told> = {
  teacher001: ['周团长', '小提琴', '晨曦管乐团'],
  student001: ['林老师', '长笛', '晨曦管乐团'],
  student005: ['林老师', '单簧管', '晨曦管乐团'],
}
const THEORY_USERS = ['teacher001', 'student001']

const LAST_GIVEN = 'lastgiven0'

/** Accounts follow the setting, which the start prints. While it stays the same, so does a password changed in the app. */
export function givePasswords(store: Store, { password }: Pick<Settings, 'password'>) {
  const last = store.get('_Password', LAST_GIVEN)
  if (last && fits(password, last)) return
  if (last) store.update('_Password', LAST_GIVEN, hashed(password))
  else store.create('_Password', hashed(password), { objectId: LAST_GIVEN })
  const logins = ACCOUNTS.map((_, i) => rowId('login', i + 1)).filter((login) => store.get('_User', login))
  for (const login of logins) store.update('_User', login, { password })
}

/** Also adds those that an older store lacks. */
export function seedAccounts(store: Store) {
  const missing = ACCOUNTS.filter(({ profile }) => profile && !store.get('appUserInfo', profile.id))
  ACCOUNTS.forEach(({ phone, profile, withoutLogin, isDestroy }, i) => {
    const login = rowId('login', i + 1)
    if (!withoutLogin && !store.get('_User', login)) {
      const vqUserRelated = profile && [{ objectId: profile.id, avatarUrl: profile.avatar }]
      store.create(
        '_User',
        {
          username: phone,
          mobilePhoneNumber: phone,
          ...(vqUserRelated && { vqUserRelated }),
          ...(isDestroy && { isDestroy }),
        },
        { objectId: login },
      )
    }
    if (profile && !store.get('appUserInfo', profile.id)) {
      const { id, avatar, nickName, role } = profile
      const { unionId = '' } = PEOPLE.find((person) => person.nickName === nickName) ?? {}
      const columns = { nickName, role, unionId, avatarUrl: avatar, mobilePhoneNumber: phone }
      store.create('appUserInfo', { ...columns, bmob_owner_id: withoutLogin ? '' : login }, { objectId: id })
    }
  })
  const isNew = (id: string) => missing.some(({ profile }) => profile?.id === id)
  Object.entries(TOLD).forEach(([id, told], i) => {
    if (isNew(id)) seedAnswers(store, id, told, rowId('referer', i + 1))
  })
  THEORY_USERS.forEach((id, i) => {
    if (isNew(id)) seedTheoryUser(store, id, rowId('theory', i + 1))
  })
}

function seedAnswers(store: Store, id: string, [reference, musician, from]: Told, objectId: string) {
  const { nickName: name = '' } = store.get('appUserInfo', id)!
  const personInfo = { name, reference, musician, from, city: '上海', gender: '', age: '', l_age: '3' }
  store.create('musicRefererInfo', { ...personInfo, appUserInfo: pointer('appUserInfo', id) }, { objectId })
  store.update('appUserInfo', id, { personInfo, musicRefererInfo: pointer('musicRefererInfo', objectId) })
}

function seedTheoryUser(store: Store, id: string, objectId: string) {
  const { nickName = '', avatarUrl = '', unionId = '', mobilePhoneNumber: phone } = store.get('appUserInfo', id)!
  store.create(
    'userApplication',
    {
      ...{ nickName, avatarUrl, unionId, phone, gender: '', city: '', province: '', country: '' },
      appTag: 'AI_YUELI_Vexa',
      appUserInfo: pointer('appUserInfo', id),
    },
    { objectId },
  )
  store.update('appUserInfo', id, { yueli: pointer('userApplication', objectId) })
}
