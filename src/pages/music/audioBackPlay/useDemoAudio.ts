import { ref } from 'vue'
import { getOssSafeUrlByUrl } from '@/services/files'
import { dialogs, onHide, onUnload, type Track } from '@/phone'
import { sharedAudio } from '@/services/sharedAudio'

const WATCH = 'page-index-get-state'
/** Two loads never begin closer together, in ms. */
const PAUSE = 2000

/** Plays one sound on the app's player, and loads it again under a new address when it does not begin. */
export function useDemoAudio() {
  const failed = ref(false)
  let loadedAt = -PAUSE
  let pauses = 0
  let hasPlayed = false
  let isClosed = false
  let start: ReturnType<typeof setTimeout>

  async function load(track: Track) {
    if (performance.now() - loadedAt < PAUSE) return
    loadedAt = performance.now()
    pauses = 0
    hasPlayed = false
    failed.value = false
    dialogs.showLoading('加载数据中,请稍后', { mask: true })
    const source = await getOssSafeUrlByUrl(track.source).catch(() => '')
    if (isClosed) return
    if (!source) {
      failed.value = true
      dialogs.hideLoading()
      return dialogs.toast('获取视频地址错误', { ms: 2000 })
    }
    sharedAudio.set([{ ...track, source }])
    sharedAudio.watch(WATCH, ({ paused }) => follow(paused, track))
    start = setTimeout(() => {
      dialogs.hideLoading()
      sharedAudio.play(0)
    }, 1000)
  }

  function follow(paused: boolean, track: Track) {
    if (!paused) hasPlayed = true
    else if (++pauses > 1 && !hasPlayed) void load(track)
  }

  onHide(() => sharedAudio.unwatch(WATCH))
  onUnload(() => {
    isClosed = true
    clearTimeout(start)
    sharedAudio.unwatch(WATCH)
    sharedAudio.stop()
  })
  return { failed, load }
}
