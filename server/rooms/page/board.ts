import { computed, ref, shallowReactive, shallowRef } from 'vue'
import type { ScoreImage } from '../../../src/data/backend'
import type { Said, Stroke } from '../messages'

const EVERY = 50
const BLANK: ScoreImage = { src: '', width: 4, height: 5 }

/** What lies on the board: a blank sheet and the room's scores, one at a time for everybody, and what is drawn on them. */
export function useBoard(say: (data: Said) => void, blank = [BLANK]) {
  const images = shallowRef<ScoreImage[]>([])
  const page = ref('')
  const strokes = shallowReactive<Stroke[]>([])
  const pages = computed(() => [...blank, ...images.value])
  const at = computed(() => pages.value.findIndex(({ src }) => src === page.value))
  /** Added by somebody since this page has entered: known by its address alone. */
  const sheet = computed(() => pages.value[at.value] ?? { ...BLANK, src: page.value })

  function add(piece: Stroke) {
    const i = strokes.findLastIndex(({ id }) => id === piece.id)
    if (i < 0) strokes.push(piece)
    else strokes[i] = { ...piece, points: [...strokes[i]!.points, ...piece.points] }
  }
  function wipe(src: string) {
    strokes.splice(0, strokes.length, ...strokes.filter((stroke) => stroke.page !== src))
  }

  /** A line of one's own: the others see it grow. */
  function begin(colour: string) {
    const about = { id: crypto.randomUUID(), page: page.value, colour }
    let unsaid: number[] = []
    let timer: ReturnType<typeof setTimeout> | undefined
    function send() {
      clearTimeout(timer)
      timer = undefined
      if (unsaid.length) say({ stroke: { ...about, points: unsaid } })
      unsaid = []
    }
    return {
      to(x: number, y: number) {
        const points = [x, y].map((share) => Math.round(share * 10_000) / 10_000)
        add({ ...about, points })
        unsaid.push(...points)
        timer ??= setTimeout(send, EVERY)
      },
      end: send,
    }
  }

  return {
    page,
    pages,
    at,
    sheet,
    begin,
    strokes: computed(() => strokes.filter((stroke) => stroke.page === page.value)),
    load(entered: { images: ScoreImage[]; board: Stroke[]; page: string }) {
      images.value = entered.images
      page.value = entered.page
      strokes.splice(0, strokes.length, ...entered.board)
    },
    /** The page in front with its drawing has become one picture. */
    replace(src: string) {
      wipe(page.value)
      images.value = images.value.map((image) => (image.src === page.value ? { ...image, src } : image))
      page.value = src
    },
    turn(steps: number) {
      page.value = pages.value[at.value + steps]?.src ?? ''
      say({ page: page.value })
    },
    clear() {
      wipe(page.value)
      say({ clear: page.value })
    },
    heard(data: Said) {
      if ('stroke' in data) add(data.stroke)
      if ('clear' in data) wipe(data.clear)
      if ('page' in data) page.value = data.page
    },
  }
}
export type Board = ReturnType<typeof useBoard>
