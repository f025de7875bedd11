import { APP_NAME } from '../../src/data/config'
import { builtInVersion } from '../../src/data/catalogue/version'

const BANNERS = {
  teacher: 'start_teacher.png',
  cloudClass: 'start_cloudClass.png',
  tolv: 'indexbg.png',
  yueli: 'start_yueli.png',
  global: 'indexbg.png',
}

/** What the app asks for at every start: resources, the greeting, and the pictures to wait with. */
export const versionFile = (origin: string, packageVer: number) => ({
  ...builtInVersion,
  resourceList: { ...builtInVersion.resourceList, packageVer: String(packageVer) },
  welcomeHint: { version: 1, hint: `欢迎来到${APP_NAME}！选一首曲子，跟着光标慢慢练吧。` },
  appStartBanner: Object.entries(BANNERS).map(([type, file]) => ({
    type,
    url: `${origin}/static/${file}`,
    showTime: 1000,
  })),
})
