import { errorJSON } from '@/data/values'
import { find, live, pointer } from '../request'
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

type Viewer = 'nobody' | 'teacher' | 'student' | 'student with lessons' | 'unknown'

/** The user of the last time. */
export async function askViewer(): Promise<Viewer> {
  const user = await cachedUser()
  if (!user) return 'nobody'
  if (Number(user.role) === 1) return 'teacher'
  try {
    return (await soon(selectCloudClassFlag(user.userId!))) ? 'student with lessons' : 'student'
  } catch (error) {
    console.error('banners: ', errorJSON(error))
    return 'unknown'
  }
}

/** Whoever takes lessons need not be told of them. */
export function bannersFor(viewer: Viewer, candidates = loaclBannerList): BannerChoice {
  const lessons = only(candidates, 'cloudClass')
  if (viewer === 'nobody') return choice(only(candidates, 'tolv', 'yueli', 'cloudClass'))
  if (viewer === 'teacher') return choice(only(candidates, 'teacher'), true)
  if (viewer === 'unknown' && lessons.length) return localBanners()
  return viewer === 'student' && lessons.length ? choice(lessons) : choice(only(candidates, 'global'), true)
}

/** Whether the student has a course with lessons left. */
async function selectCloudClassFlag(userId: string) {
  const student = pointer('appUserInfo', userId)
  const courses = await find('selectedCourse', {
    where: { student, ...live, lessonBalanceTime: { $gte: 3 } },
    limit: 1,
  })
  return courses.length > 0
}
