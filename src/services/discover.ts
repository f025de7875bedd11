import type { FindBanner, Setting } from '@/data/backend'
import { DOWNLOAD_URL } from '@/data/config'
import { answer, find } from './request'

/** The row of a setting; none is no failure. */
const settingOf = async (key: Setting['key']) => (await find('version', { where: { key }, limit: 1 }))[0]?.value ?? {}

export const getFindBanners = () => answer(async () => (await settingOf('TOLV_BANNER_LIST')).bannerList ?? [])

export const getFindData = () => answer(() => settingOf('TOLV_FIND_DATA'))

const CAMP = '/pages/musicClassRoom/musicCamp/musicCamp'
const banner = (name: string, action: Partial<FindBanner> = {}): FindBanner => {
  const picture = `/static/find/banner_${name}.png`
  return { img: picture, ipadImg: picture, ...action }
}

/** What shows without a line. */
export const OWN_BANNERS: FindBanner[] = [
  banner('tolvApp'),
  banner('ai2', { localUrl: '/pages/music/train/train' }),
  banner('shisheng2', { localUrl: CAMP }),
  banner('yueli2', { localUrl: '/pages/musicTrain/musicTrain' }),
  banner('yueliTeacher2', { localUrl: CAMP }),
  banner('cloudClass2', { localUrl: '/pages/musicClassRoom/musicRoom/musicRoom' }),
  banner('tolvApp', { openUrl: DOWNLOAD_URL, scene: 'tolv-banner' }),
]
