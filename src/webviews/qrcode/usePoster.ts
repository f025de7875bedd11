import { onMounted, type Ref } from 'vue'
import { dialogs, type Scene, storage } from '@/phone'
import { savePoster } from '@/ui/poster'
import { shareOut } from '@/ui/shareOut'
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
    const failed = '分享失败！'
    if (isSaved) await shareOut({ type: 'image', pictures: [FILE] }, scene, { failed })
    else dialogs.toast(failed)
  }
  return { shareWx }
}
