import { pointer, type Profile } from '../../src/data/backend'
import type { Store } from '../backend/store'
import { fits, hashed } from '../ground/passwords'
import type { Settings } from '../ground/settings'
import { PEOPLE } from '../people/ofMessenger'
import { rowId } from './ids'

interface Account {
  phone: string
  /** Their name, what they are, and what to try as them. */
  who: string
  /** Absent: a login whose first sign-in makes its profile. */
  profile?: { id: string; avatar: string } & Pick<Profile, 'nickName' | 'role'>
  /** A profile that waits for its login. */
  withoutLogin?: boolean
  isDestroy?: boolean
}

const person = (id: string, nickName: string, avatar: string, role: Profile['role'] = '2') => ({
  id,
  nickName,
  role,
  avatar,
})
const portrait = (name: string) => `/static/svg/people/${name}.svg`
const drawing = (instrument: string) => `/static/musician/${instrument}.png`

/** Who can sign in on a fresh machine; the list is printed at the start. */
export const ACCOUNTS: Account[] = [
  {
    phone: '13800000001',
    who: '林老师, teacher: give 小雨 homework, hold a lesson, write its report',
    profile: person('teacher001', '林老师', portrait('lin'), '1'),
  },
  {
    phone: '13800000002',
    who: '小雨, student: practise a piece, check in to homework, book a lesson',
    profile: person('student001', '小雨', portrait('yu')),
  },
  {
    phone: '13800000003',
    who: '周团长, teacher: lead a camp with its courses, members and timetable',
    profile: person('teacher002', '周团长', portrait('zhou'), '1'),
  },
  {
    phone: '13800000004',
    who: '何管理, manager of the same camp: arrange its lessons',
    profile: person('manager001', '何管理', drawing('Piano')),
  },
  {
    phone: '13800000005',
    who: '小陈, teacher of the service: look after the lessons of all camps',
    profile: person('service001', '小陈', portrait('chen'), '1'),
  },
  {
    phone: '13800000006',
    who: '新同学, student: wait for the trial lesson that was asked for',
    profile: person('student002', '新同学', drawing('Saxophone')),
  },
  {
    phone: '13800000007',
    who: '旧用户, cancelled: see what a closed account is told',
    profile: person('student003', '旧用户', drawing('Oboe')),
    isDestroy: true,
  },
  {
    phone: '13800000008',
    who: '小安, a profile without login: register with this number',
    profile: person('student004', '小安', drawing('Trumpet')),
    withoutLogin: true,
  },
  {
    phone: '13800000009',
    who: '王老师, teacher: switch between camps',
    profile: person('teacher003', '王老师', portrait('wang'), '1'),
  },
  {
    phone: '13800000010',
    who: '小北, student: switch between two camps',
    profile: person('student005', '小北', drawing('Clarinet')),
  },
  {
    phone: '13800000011',
    who: '小南, student: see a course with nothing left, and pay for it',
    profile: person('student006', '小南', drawing('Cello')),
  },
  { phone: '13800000012', who: 'a login without profile: sign in for the first time' },
  {
    phone: '13800000013',
    who: '赵老师, teacher without camp: found one',
    profile: person('teacher004', '赵老师', drawing('Viola'), '1'),
  },
  {
    phone: '13800000014',
    who: '小晴, student without camp: join one, or ask for a trial lesson',
    profile: person('student007', '小晴', drawing('Horn')),
  },
]

/** Fill the lists of the official camp. Nobody signs in as one of them. */
export const PUPILS = [
  '陈一诺',
  '刘子墨',
  '欧阳思远（周六上午班）',
  '李小禾',
  '黄可欣',
  '吴俊熙',
  '孙艺涵',
  '周雨桐',
  '郑浩然',
  '何沐阳',
  'Emily Johnson',
  '高乐乐',
].map((nickName, i) => {
  const instrument = ['Flute', 'Clarinet', 'Violin', 'Trumpet', 'Oboe', 'Saxophone'][i % 6]!
  return person(rowId('pupil', i + 1), nickName, nickName === '李小禾' ? portrait('li') : drawing(instrument))
})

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

const PROFILES: Account[] = [
  ...ACCOUNTS,
  ...PUPILS.map((profile, i) => ({ phone: `${13800001001 + i}`, who: profile.nickName, profile, withoutLogin: true })),
]

/** Also adds those that an older store lacks. */
export function seedAccounts(store: Store) {
  const missing = PROFILES.filter(({ profile }) => profile && !store.get('appUserInfo', profile.id))
  PROFILES.forEach(({ phone, profile, withoutLogin, isDestroy }, i) => {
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
      nickName,
      avatarUrl,
      unionId,
      phone,
      gender: '',
      city: '',
      province: '',
      country: '',
      appTag: 'AI_YUELI_Vexa',
      appUserInfo: pointer('appUserInfo', id),
    },
    { objectId },
  )
  store.update('appUserInfo', id, { yueli: pointer('userApplication', objectId) })
}
