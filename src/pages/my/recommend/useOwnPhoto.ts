import { computed, ref } from 'vue'
import { dialogs, files, media } from '@/phone'
import { covered } from '@/ui'

const WHY = '制作海报时需要使用相册,摄像头进行图片选择,和存储权限存储生成的海报'

/**
 * The user's photo as it lies under the frame of a poster, which it fills at first: it is moved with a finger and scaled
 * with a slider.
 */
export function useOwnPhoto(frame: { width: number; height: number }) {
  const chooiseImg = ref({ path: '', address: '', width: 0, height: 0 })
  const scale = ref(1)
  const position = ref({ x: 0, y: 0 })
  const travel = ref({ x: 0, y: 0 })

  const fit = computed(() => {
    const { width, height } = chooiseImg.value
    return Math.max(frame.width / width, frame.height / height)
  })
  const place = computed(() => ({
    left: position.value.x + travel.value.x,
    top: position.value.y + travel.value.y,
    width: chooiseImg.value.width * fit.value * scale.value,
    height: chooiseImg.value.height * fit.value * scale.value,
  }))
  const mapScale = computed(() => `${Math.round(100 * scale.value)}%`)
  const setScale = (value: number) => (scale.value = Math.round(10 * Math.min(Math.max(value, 0.2), 5)) / 10)

  /** Whether there is a new one. */
  async function choose() {
    if ((await dialogs.modal({ title: '提示', content: WHY })) !== 'confirm') return false
    try {
      const [picked = ''] = await media.pickPictures({ count: 1 })
      chooiseImg.value = await covered(async () => {
        const { path, width, height } = await media.pictureInfo(picked)
        return { path, address: await files.address(path), width, height }
      }, '加载中...')
      scale.value = 1
      const { width, height } = place.value
      position.value = { x: (frame.width - width) / 2, y: (frame.height - height) / 2 }
      return true
    } catch (error) {
      console.error('no photo:', error)
      return false
    }
  }

  function touch(event: PointerEvent) {
    if (!event.isPrimary) return
    const element = event.currentTarget as HTMLElement
    element.setPointerCapture(event.pointerId)
    const end = new AbortController()
    const listen = (name: 'pointermove' | 'pointerup' | 'pointercancel', run: (event: PointerEvent) => void) =>
      element.addEventListener(name, (next) => next.isPrimary && run(next), { signal: end.signal })
    const follow = (next: PointerEvent) =>
      (travel.value = { x: next.clientX - event.clientX, y: next.clientY - event.clientY })
    const drop = () => {
      end.abort()
      position.value = { x: place.value.left, y: place.value.top }
      travel.value = { x: 0, y: 0 }
    }
    listen('pointermove', follow)
    listen('pointerup', drop)
    listen('pointercancel', drop)
  }

  return { chooiseImg, scale, mapScale, setScale, place, choose, touch }
}
