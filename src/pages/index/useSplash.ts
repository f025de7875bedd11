import { computed, shallowRef } from 'vue'
import { isDevelop } from '@/data/config'
import { pause } from '@/data/pause'
import { device, onLoad, onUnload, pages } from '@/phone'
import { HOME_PATH } from '@/services/account'
import { localBanners, readyJSONData, restoreUser, type AppUpdate, type Banner } from '@/services/start'
import { checkVersionToLoadUpdate } from './checkVersionToLoadUpdate'

const AGAIN_AFTER = 500 // ms
const WELCOME_PATH = '/pages/userLogin/userLogin'

/** Gets the phone ready, counts down, and leads to where the user goes on. */
export function useSplash() {
  const bannerList = shallowRef<Banner[]>([])
  const timeout = shallowRef(5000)
  const showEnter = shallowRef(false)
  const loaded = shallowRef(false)
  let update: AppUpdate | undefined
  let countdown: ReturnType<typeof setInterval> | undefined
  let left = false

  onLoad(async () => {
    device.lockOrientation('portrait-primary')
    await readyJSONData({
      showBanners(choice) {
        bannerList.value = choice.banners
        timeout.value = choice.timeout
        showEnter.value = choice.showEnter
      },
      offerUpdate(offered) {
        update = offered
        checkVersionToLoadUpdate(offered)
      },
    })
    if (left) return
    loaded.value = true
    countdown = setInterval(() => {
      timeout.value -= 1000
      if (timeout.value > 0) return
      if (isDevelop()) update = undefined // developers go on without it
      void enter()
    }, 1000)
  })
  onUnload(() => {
    left = true
    clearInterval(countdown)
  })

  async function enter() {
    clearInterval(countdown)
    // without it nothing goes on: whoever says no, or comes back from the store, is asked again
    while (update?.strongUpDate && !left) {
      await checkVersionToLoadUpdate(update)
      await pause(AGAIN_AFTER)
    }
    if (left) return
    left = true
    try {
      await pages.relaunch((await restoreUser()) ? HOME_PATH : WELCOME_PATH)
    } catch (error) {
      console.error(error)
      // people have read that the line is missing; there is nothing else to tap
      left = false
      showEnter.value = true
    }
  }

  /** A picture of a server can be missing; without the app's own there are none. */
  function refreshLocalBanner() {
    const { banners, timeout: time } = localBanners()
    const failed = bannerList.value[0]?.url === banners[0]!.url
    bannerList.value = failed ? [] : banners
    if (!failed) timeout.value = time
  }

  const waitInfo = computed(() => `${Math.max(0, Math.round(timeout.value / 1000))}秒`)
  return { bannerList, waitInfo, showEnter, loaded, enter, refreshLocalBanner }
}
