import { computed, ref, shallowReactive, shallowRef } from 'vue'
import type { ScoreImage } from '@/data/backend'
import type { Said, Stroke } from '@/data/rooms'
import { pageOf } from '@/data/scoreImages'

const EVERY = 50
/** What is drawn within so many ms may be a slip. */
const SLIP = 300
const BLANK: ScoreImage = { src: '', width: 4, height: 5 }

/** What lies on the board: a blank sheet and the room's scores, one at a time for everybody, and what is drawn on them. */
export function useBoard(say: (data: Said) => void, blank = [BLANK]) {
  const images = shallowRef<ScoreImage[]>([])
  const page = ref('')
  const strokes = shallowReactive<Stroke[]>([])
  /** Pictures that have come, with the size that they really have. */
  const sizes = shallowReactive(new Map<string, { width: number; height: number }>())
  const pages = computed(() => [...blank, ...images.value])
  const isOn = (src: string) => pageOf(src) === pageOf(page.value)
  const at = computed(() => pages.value.findIndex(({ src }) => isOn(src)))
  const sheet = computed(() => {
    const image = pages.value[at.value] ?? { ...BLANK, src: page.value }
    return { ...image, ...sizes.get(image.src) }
  })

  function add({ at, ...piece }: Stroke) {
    const i = strokes.findLastIndex(({ id }) => id === piece.id)
    if (i < 0) strokes.push(piece)
    else strokes[i] = { ...piece, points: [...strokes[i]!.points.slice(0, at), ...piece.points] }
  }
  function wipe(src: string) {
    strokes.splice(0, strokes.length, ...strokes.filter((stroke) => pageOf(stroke.page) !== pageOf(src)))
  }

  /** A line of one's own: the others see it grow. */
  function begin(colour: string) {
    const about = { id: crypto.randomUUID(), page: sheet.value.src, colour }
    const begun = Date.now()
    let said = 0
    let unsaid: number[] = []
    let timer: ReturnType<typeof setTimeout> | undefined
    let isOver = false
    function send() {
      clearTimeout(timer)
      timer = undefined
      if (unsaid.length) say({ stroke: { ...about, points: unsaid, at: said } })
      said += unsaid.length
      unsaid = []
    }
    return {
      to(x: number, y: number) {
        // somebody has turned the page under the pen
        isOver ||= sheet.value.src !== about.page
        if (isOver) return
        const points = [x, y].map((share) => Math.round(share * 10_000) / 10_000)
        add({ ...about, points })
        unsaid.push(...points)
        timer ??= setTimeout(send, EVERY)
      },
      end: send,
      /** Takes back what was hardly begun. */
      slip() {
        if (Date.now() - begun < SLIP) {
          add({ ...about, points: [], at: 0 })
          unsaid = []
          if (said) say({ stroke: { ...about, points: [], at: 0 } })
        }
        send()
      },
    }
  }

  return {
    page,
    pages,
    at,
    sheet,
    begin,
    strokes: computed(() => strokes.filter(({ page, points }) => points.length && isOn(page))),
    load(entered: { images: ScoreImage[]; board: Stroke[]; page: string }) {
      images.value = entered.images
      page.value = entered.page
      strokes.splice(0, strokes.length, ...entered.board)
    },
    /** Scores were added, turned or taken away while the room is open. */
    renew(all: ScoreImage[]) {
      images.value = all
      if (at.value < 0) page.value = pages.value[0]?.src ?? ''
    },
    measured(src: string, { naturalWidth: width, naturalHeight: height }: HTMLImageElement) {
      if (width && height) sizes.set(src, { width, height })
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
