import { readonly, ref } from 'vue'
import type { Media, Picture } from '@/data/backend'
import { device, dialogs, media, onHide, onUnload, permissions, type AudioPlayer } from '@/phone'
import { uploadAs } from '@/services/capture'
import { uploading } from '@/ui'
import { uploadRecorded } from './recorded'

type From = 'camera' | 'album'

/** What people send with a text. Each call uploads what was picked and says how it went. */
export function useMedia() {
  onHide(silence)
  onUnload(silence)
  return { pickPictures, pickVideo, play, playing: readonly(playing) }
}

/** Up to nine at a time; those that could not be uploaded are left out. */
async function pickPictures(from: From): Promise<Picture[]> {
  const paths = (await picked(() => media.pickPictures({ from: [from] }))) ?? []
  if (!paths.length) return []
  const pictures: Picture[] = []
  await uploading(async (calledOff) => {
    for (const path of paths) {
      const sent = await uploaded(path, calledOff)
      if (sent) pictures.push(sent)
    }
  }).catch(() => {})
  const lost = paths.length - pictures.length
  dialogs.toast(lost ? `${lost}张图片上传失败` : '上传成功', { ms: 1000 })
  return pictures
}

async function pickVideo(from: From): Promise<Media | undefined> {
  const film = await picked(() => media.pickVideo({ from: [from] }))
  if (!film) return
  const { path, ...measures } = film
  const sent = await (
    from === 'camera' ? uploadRecorded(path) : uploading((calledOff) => uploadAs(path, undefined, calledOff))
  ).catch((error) => void console.error('not uploaded:', path, error))
  dialogs.toast(sent ? '上传成功' : '上传失败', { ms: 1000 })
  return sent && { url: sent.url, ...measures }
}

const uploaded = (path: string, calledOff: AbortSignal): Promise<Picture | undefined> =>
  uploadAs(path, undefined, calledOff).then(
    ({ url }) => ({ url }),
    (error) => void console.error('not uploaded:', path, error),
  )

/** Nothing when the user changed their mind. */
async function picked<T>(pick: () => Promise<T>): Promise<T | undefined> {
  try {
    return await pick()
  } catch (error) {
    if ((error as { code?: string }).code === 'cancelled') return
    console.error('nothing picked:', error)
    if (device.info().osName !== 'ios' || (await permissions.state('ALBUM')) !== 'denied')
      return void dialogs.toast('读取失败，请检查手机空间后重试')
    const content = '需要访问您的相册，请在设置里开启,开启后请重启app!'
    if ((await dialogs.modal({ content, confirmText: '设置' })) === 'confirm') permissions.openSettings()
  }
}

/** The address of the clip that sounds now. There is one at a time, whichever component plays it. */
const playing = ref('')
let player: AudioPlayer | undefined

function silence() {
  player?.close()
  player = undefined
  playing.value = ''
}

/** Starts a clip from its beginning. The one that sounds is stopped, unless it is to begin `again`. */
function play({ url }: Media, again = false) {
  const wasPlaying = playing.value === url
  silence()
  if (wasPlaying && !again) return
  const mine = (player = media.createPlayer({ src: url }))
  const end = () => {
    if (player === mine) silence()
  }
  function fail() {
    // a clip that was stopped meanwhile is missed by nobody
    if (player === mine) dialogs.toast('网络错误，请重试')
    end()
  }
  mine.on('pause', end)
  mine.on('error', fail)
  playing.value = url
  mine.play().catch(fail)
}
