import { ref } from 'vue'
import { uploadSingleFile } from '@/backend/upload'
import { dialogs, files, plugins } from '@/phone'

const MICROPHONE = JSON.stringify({ sampleRate: '48000', nChannel: '1', buffersize: '2048', hopsize: '1024' })

/** One voice clip of the phone's sound engine, which goes on after each pause. */
export function useClip() {
  const engine = plugins.create('tolvSoundEngine')
  const seconds = ref(0)
  const isRecording = ref(false)
  let name = ''
  /** The file is complete: nothing more can be added. */
  let isOver = false
  let url: string | undefined
  let clock: ReturnType<typeof setInterval>

  async function open() {
    await (await engine).StartMicroPhone(MICROPHONE)
  }
  async function close() {
    await pause()
    await (await engine).CloseMicroPhone()
  }

  async function record() {
    try {
      // a call may have closed it
      await open()
      if (name) await (await engine).ResumeSoundEngineRecordToMp3()
      else await begin()
    } catch (error) {
      console.error('not recorded:', error)
      return dialogs.toast('录音失败请重试', { ms: 2000 })
    }
    isRecording.value = true
    clock = setInterval(() => seconds.value++, 1000)
  }
  async function begin() {
    const folder = await files.root('PUBLIC_DOWNLOADS')
    const file = `${Date.now()}.mp3`
    await (await engine).StartSoundEngineRecordToMp3(folder.fullPath + file)
    name = file
  }
  async function pause() {
    if (!isRecording.value) return
    isRecording.value = false
    clearInterval(clock)
    // less than a second is a slip of the finger
    if (seconds.value) await (await engine).PauseSoundEngineRecordToMp3()
    else await discard()
  }

  async function end() {
    await pause()
    if (!name || isOver) return
    try {
      await (await engine).EndSoundEngineRecordToMp3()
      isOver = true
    } catch (error) {
      // there was no sound; a clip that only found no room can be ended again
      if ((error as { code?: string }).code === 'missing') forget()
      throw error
    }
  }
  function forget() {
    seconds.value = 0
    name = ''
    isOver = false
    url = undefined
  }
  async function discard() {
    await end().catch((error) => console.error('the recording did not end:', error))
    forget()
  }

  /** Nothing when nothing was recorded. Rejects when it couldn't be uploaded; the clip stays for another try. */
  async function upload() {
    await end()
    if (!name) return
    url ??= (await uploadSingleFile(`_downloads/${name}`, name)).url
    return { url, time: seconds.value }
  }
  return { seconds, isRecording, isOver: () => isOver, open, close, record, pause, discard, upload }
}
