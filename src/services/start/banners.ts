import { errorJSON } from '@/data/values'
import { find, pointer } from '../request'
import { cachedUser } from './restoreUser'
import { soon } from './soon'

export interface Banner {
  type: 'teacher' | 'cloudClass' | 'tolv' | 'yueli' | 'global'
  url: string
  /** Milliseconds. */
  showTime: number
}
export interface BannerChoice {
  banners: Banner[]
  /** How long the splash page waits with them. */
  timeout: number
  /** Whether the user may go on before. */
  showEnter: boolean
}

const builtIn = (type: Banner['type'], picture: string): Banner => ({
  type,
  url: `/static/${picture}.png`,
  showTime: 3000,
})
const loaclBannerList = [
  builtIn('teacher', 'start_teacher'),
  builtIn('cloudClass', 'start_cloudClass'),
  builtIn('yueli', 'start_yueli'),
  builtIn('global', 'indexbg'),
]

const only = (banners: Banner[], ...types: Banner['type'][]) => banners.filter(({ type }) => types.includes(type))

function choice(banners: Banner[], showEnter = false): BannerChoice {
  const total = banners.reduce((sum, { showTime }) => sum + (Number(showTime) || 0), 0)
  return { banners, timeout: total || 5000, showEnter }
}

/** For when the chosen ones cannot be had. */
export const localBanners = () => choice(only(loaclBannerList, 'tolv', 'yueli', 'cloudClass'))

/** Chooses for the user of the last time: whoever takes lessons need not be told of them. */
export async function chooseBanners(candidates = loaclBannerList): Promise<BannerChoice> {
  const user = await cachedUser()
  if (!user) return choice(only(candidates, 'tolv', 'yueli', 'cloudClass'))
  if (Number(user.role) === 1) return choice(only(candidates, 'teacher'), true)

  const lessons = only(candidates, 'cloudClass')
  try {
    if (lessons.length && !(await soon(selectCloudClassFlag(user.userId!)))) return choice(lessons)
  } catch (error) {
    console.error('banners: ', errorJSON(error))
    return localBanners()
  }
  return choice(only(candidates, 'global'), true)
}

/** Whether the student has a course with lessons left. */
async function selectCloudClassFlag(userId: string) {
  const student = pointer('appUserInfo', userId)
  const courses = await find('selectedCourse', {
    where: { student, status: { $ne: 'delete' }, lessonBalanceTime: { $gte: 3 } },
    limit: 1,
  })
  return courses.length > 0
}
