import { onUnmounted, ref } from 'vue'
import { dialogs, events } from '@/phone'
import { filmOf } from './answers'

/** The film of a check-in. One that is lost is asked for again by a tap, or once the line is back. */
export function useFilm(answerId: string) {
  const film = ref<string>()
  const isLost = ref(false)

  async function load() {
    isLost.value = false
    // the same address again would load nothing
    film.value = undefined
    const url = await filmOf(answerId)
    film.value = url && `${url}#t=0.001`
    isLost.value = !url
  }
  function lose() {
    isLost.value = true
    dialogs.toast('视频加载错误', { ms: 2000 })
  }
  onUnmounted(events.on('online', () => void (isLost.value && load())))
  void load()
  return { film, isLost, load, lose }
}
