import { ref } from 'vue'
import { momentOf } from '@/data/remarks'

type Film = Pick<HTMLVideoElement, 'currentTime' | 'paused' | 'play' | 'pause'>

/** One text about a film, into which every pause writes its moment. */
export function useWriting(film: () => Film) {
  const text = ref('')
  /** Of the last pause; nothing while the film plays. */
  const remarkTime = ref<number | undefined>(0)
  const isPlaying = ref(false)

  const write = (words: string) => (text.value += words)

  /** For whatever reason: the film's own event comes later and finds it done. */
  function pause() {
    if (!isPlaying.value) return
    isPlaying.value = false
    film().pause()
    write(`${!text.value || text.value.endsWith('\n') ? '' : '\n'}${momentOf(film().currentTime)}:`)
  }
  function toggle() {
    if (isPlaying.value) return pause()
    isPlaying.value = true
    film()
      .play()
      .catch(() => (isPlaying.value = !film().paused))
  }

  const heard = {
    play() {
      // it may have been paused again before this was told
      if (film().paused) return
      remarkTime.value = undefined
      isPlaying.value = true
    },
    pause() {
      remarkTime.value = film().currentTime
      pause()
    },
    ended() {
      pause()
      remarkTime.value = 0
      write('\n')
    },
  }
  return { text, remarkTime, isPlaying, write, pause, toggle, heard }
}
