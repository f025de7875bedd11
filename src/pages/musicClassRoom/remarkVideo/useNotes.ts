import { ref } from 'vue'
import { dialogs, media, onHide, onUnload, type Recording } from '@/phone'
import { uploadAs } from '@/services/capture'
import { useOnce } from '@/ui'

interface Note {
  path: string
  name: string
  time: number
  /** Once it is in the media store. */
  url?: string
}

/** Voice notes, one for each recording. While one is made the film stands still. */
export function useNotes(film: () => { play(): Promise<void>; pause(): void }) {
  const seconds = ref(0)
  const isRecording = ref(false)
  const notes = ref<Note[]>([])
  let recording: Recording | undefined
  /** Settles when the recording is among the notes. */
  let kept = Promise.resolve()

  async function start() {
    film().pause()
    seconds.value = 0
    const list = notes.value
    try {
      recording = await media.record()
      isRecording.value = true
      kept = keep(recording, list)
    } catch (error) {
      console.error('not recorded:', error)
      dialogs.toast('录音失败请重试', { ms: 2000 })
    }
  }
  async function keep({ finished }: Recording, list: Note[]) {
    const clock = setInterval(() => seconds.value++, 1000)
    try {
      const { path } = await finished
      // less than a second is a slip of the finger
      if (seconds.value) list.push({ path, name: `${Date.now()}.mp3`, time: seconds.value })
    } catch (error) {
      console.error('not recorded:', error)
      dialogs.toast('录音失败请重试', { ms: 2000 })
    } finally {
      clearInterval(clock)
      isRecording.value = false
    }
  }
  function stop() {
    recording?.stop()
    return kept
  }
  onHide(stop)
  onUnload(stop)

  const record = useOnce(async () => {
    if (!isRecording.value) return start()
    await stop()
    await film()
      .play()
      .catch(() => {})
  })
  async function restart() {
    // a recording that is under way ends in the old list
    notes.value = []
    if (isRecording.value) await record()
    seconds.value = 0
  }

  /** Also the one that is being recorded. Rejects when one couldn't be uploaded; the others needn't be sent again. */
  async function upload() {
    await stop()
    return Promise.all(
      notes.value.map(async (note) => {
        note.url ??= (await uploadAs(note.path, note.name)).url
        return { url: note.url, time: note.time }
      }),
    )
  }
  const begun = () => isRecording.value || !!notes.value.length
  return { begun, seconds, isRecording, record, restart, upload }
}
