import { onMounted, type Ref } from 'vue'
import { dialogs, messenger, type Scene, storage } from '@/phone'
import { savePoster } from '@/ui/poster'
import { drawAnswer } from './poster'

const FILE = '_doc/code.png'

/** Draws the poster once, on the canvas, and shares the file it became. */
export function usePoster(canvas: Readonly<Ref<HTMLCanvasElement | null>>) {
  let isSaved = false

  async function createQr() {
    const answer = storage.get('ANSWER_ID')
    if (!answer) throw new Error('no answer to make a poster of')
    await drawAnswer(canvas.value!, answer, 0.95 * document.body.clientWidth)
    await savePoster(canvas.value!, FILE)
    isSaved = true
  }
  onMounted(() => createQr().catch((error) => console.error('poster:', error)))

  async function shareWx(scene: Scene) {
    const services = await messenger.services().catch(() => [])
    if (!isSaved || !services.some(({ id }) => id === 'weixin')) return dialogs.toast('分享失败！')
    await messenger
      .share({ type: 'image', pictures: [FILE] }, scene)
      .catch((error) => console.log('not shared:', error))
  }
  return { shareWx }
}
