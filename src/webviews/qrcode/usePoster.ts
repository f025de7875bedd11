/*
 * Draws the stored answer's poster once the page is mounted, saves it as a picture file and shares
 * that file. Sharing is refused with a toast until a save has succeeded.
 */
import { onMounted, type Ref } from 'vue'
import { dialogs, type Scene, storage } from '@/phone'
import { shareOut, useLoaded } from '@/ui'
import { savePoster } from '@/ui/poster'
import { drawAnswer } from './poster'

const FILE = '_doc/code.png'

/** Draws the poster on the canvas, and shares the file it became. */
export function usePoster(canvas: Readonly<Ref<HTMLCanvasElement | null>>) {
  let isSaved = false

  const { failed, load } = useLoaded(async () => {
    const answer = storage.get('ANSWER_ID')
    if (!answer) throw new Error('no answer to make a poster of')
    // The canvas has to be in the page by now, which is why the first load waits for onMounted.
    await drawAnswer(canvas.value!, answer, 0.95 * document.body.clientWidth)
    await savePoster(canvas.value!, FILE)
    // Reached only when both drawing and saving went through.
    isSaved = true
  })
  onMounted(load)

  async function shareWx(scene: Scene) {
    const refusal = '分享失败！'
    if (isSaved) await shareOut({ type: 'image', pictures: [FILE] }, scene, { failed: refusal })
    else dialogs.toast(refusal)
  }
  return { failed, load, shareWx }
}
