import { ref } from 'vue'
import { stampOf } from '@/data/remarks'

type Film = Pick<HTMLVideoElement, 'currentTime' | 'paused' | 'play' | 'pause'>

/** One text about a film, into which every pause writes its moment. */
export function useWriting(film: () => Film) {
  const text = ref('')
  /** Of the last pause; nothing while the film plays. */
  const remarkTime = ref<number | undefined>(0)
  const isPlaying = ref(false)

  /** The last moment that was written. A film stands at its beginning by itself. */
  let stamped = stampOf(0)

  const write = (words: string) => (text.value += words)

  /** For whatever reason: the film's own event comes later and finds it done. */
  function pause() {
    if (!isPlaying.value) return
    isPlaying.value = false
    film().pause()
    stamp()
  }
  function stamp() {
    stamped = stampOf(film().currentTime)
    write(`${!text.value || text.value.endsWith('\n') ? '' : '\n'}${stamped}:`)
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
    /** A film that stands still was dragged: what is said next belongs to what is seen now. */
    seeked() {
      const { currentTime } = film()
      if (isPlaying.value || stampOf(currentTime) === stamped) return
      remarkTime.value = currentTime
      // nothing was said about the moment before
      if (stamped && text.value.endsWith(`${stamped}:`)) text.value = text.value.slice(0, -stamped.length - 1)
      stamp()
    },
    ended() {
      pause()
      stamped = ''
      remarkTime.value = 0
      write('\n')
    },
  }
  return { text, remarkTime, isPlaying, write, pause, toggle, heard }
}
