import { onScopeDispose, readonly, ref, type Ref } from 'vue'
import type { Media } from '@/data/backend'
import { lastPart } from '@/data/paths'
import { dialogs, media, type Recording } from '@/phone'
import { uploadRecorded } from './recorded'

const FIVE_MINUTES = 300_000

/** Records a voice clip and uploads it. `clip` changes once that has worked; when the recorder fails it is emptied. */
export function useVoiceClip(clip: Ref<Media> = ref({ url: '' })) {
  const seconds = ref(0)
  const isRecording = ref(false)
  let recording: Recording | undefined
  let isWanted = false
  let isBusy = false

  async function start() {
    isWanted = true
    if (isBusy) return
    isBusy = true
    try {
      const heard = await listen()
      if (heard) await send(heard)
    } catch (error) {
      console.error('not recorded:', error)
      dialogs.toast('录音失败请重试', { ms: 2000 })
      clip.value = { url: '' }
    } finally {
      isBusy = false
    }
  }

  async function listen() {
    recording = await media.record({ duration: FIVE_MINUTES, encodeBitRate: 64000 })
    // the finger was lifted while the phone still asked whether it may listen
    const isMissed = !isWanted
    if (isMissed) recording.stop()
    const begin = Date.now()
    seconds.value = 0
    isRecording.value = !isMissed
    const clock = setInterval(() => (seconds.value = Math.floor((Date.now() - begin) / 1000)), 1000)
    try {
      const heard = await recording.finished
      return isMissed ? undefined : heard
    } finally {
      clearInterval(clock)
      isRecording.value = false
      recording = undefined
    }
  }

  async function send({ path, seconds }: { path: string; seconds: number }) {
    try {
      const { url } = await uploadRecorded(path)
      clip.value = { url, name: lastPart(path), duration: Math.floor(seconds) }
      dialogs.toast('录音成功', { ms: 2000 })
    } catch (error) {
      console.error('not uploaded:', error)
      dialogs.toast('录音失败', { ms: 2000 })
    }
  }

  function stop() {
    isWanted = false
    recording?.stop()
  }
  onScopeDispose(stop)

  return { clip, seconds: readonly(seconds), isRecording: readonly(isRecording), start, stop }
}
