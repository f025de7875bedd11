import { onMounted, ref } from 'vue'
import { dialogs, plugins } from '@/phone'
import { ScreenRecorder } from '@/webviews/shared/page/screenRecorder'

/** Films whoever practises, and shows the camera's picture in a place of the page while that is there. */
export function useFilm(title: string, place: () => HTMLElement) {
  const recorder = new ScreenRecorder()
  const camera = plugins.create('tolvScreenRecord')
  /** Of the running film. */
  const seconds = ref<number>()
  const result = ref<'saved' | 'lost'>()
  let timer: ReturnType<typeof setInterval>
  let isAsked = false

  async function showCamera() {
    const { left, top, width, height } = place().getBoundingClientRect()
    const plugin = await camera
    if (!width) return plugin.HiddenVideo()
    const frame = { x: left / innerWidth, y: top / innerHeight, w: width / innerWidth, h: height / innerHeight }
    return plugin.ShowVideoWithFrame(frame)
  }
  onMounted(() => {
    void recorder.init()
    // also told when the place is put away
    new ResizeObserver(showCamera).observe(place())
    addEventListener('resize', showCamera)
  })

  /** The first call begins the film, later ones leave it alone. */
  async function begin() {
    if (isAsked) return
    isAsked = true
    try {
      await recorder.startRecord(0, title)
    } catch {
      return dialogs.toast('录像没有开始')
    }
    seconds.value = 0
    // it rests while the app is in the background
    timer = setInterval(() => !document.hidden && seconds.value!++, 1000)
  }

  async function end() {
    isAsked = false
    result.value = undefined
    clearInterval(timer)
    if (seconds.value === undefined) return
    seconds.value = undefined
    result.value = await recorder.stopRecord().then(
      () => 'saved' as const,
      () => 'lost' as const,
    )
  }

  return { seconds, result, begin, end }
}
