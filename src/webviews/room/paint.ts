/*
 * Draws one still of the room onto a canvas, reading the board's layers and the people's videos
 * from the page as it stands. It keeps nothing between calls, so a film comes from calling it
 * again and again. Whoever has no video on the page still gets a dark box with their name.
 */
import type { Somebody } from '@/data/rooms'

const BOARD = { left: 0, top: 0, width: 420, height: 360 }

type Box = typeof BOARD
type Picture = HTMLImageElement | HTMLCanvasElement | HTMLVideoElement

const sizeOf = (picture: Picture) => {
  if (picture instanceof HTMLVideoElement) return [picture.videoWidth, picture.videoHeight] as const
  if (picture instanceof HTMLImageElement) return [picture.naturalWidth, picture.naturalHeight] as const
  return [picture.width, picture.height] as const
}

/** The whole picture, as large as the box lets it be. */
function draw(context: CanvasRenderingContext2D, picture: Picture, { left, top, width, height }: Box) {
  const [w, h] = sizeOf(picture)
  // An image or video that hasn't loaded measures 0, and the scale would be infinite.
  if (!w || !h) return
  const scale = Math.min(width / w, height / h)
  context.drawImage(picture, left + (width - w * scale) / 2, top + (height - h * scale) / 2, w * scale, h * scale)
}

/** The room as a film shows it: the board on the left, the people beside it. */
export function paint(canvas: HTMLCanvasElement, people: Somebody[]) {
  const context = canvas.getContext('2d')!
  context.fillStyle = '#fff'
  context.fillRect(0, 0, canvas.width, canvas.height)
  // Later layers cover earlier ones, as document order has it.
  for (const layer of document.querySelectorAll<HTMLImageElement | HTMLCanvasElement>('.sheet > *'))
    draw(context, layer, BOARD)

  const columns = people.length > 3 ? 2 : 1
  const width = (canvas.width - BOARD.width) / columns
  // On 640 by 360, three people get 220 by 120 each, limited by the canvas; four get two columns
  // of 110 by 82.5, limited by the 4:3 shape.
  const height = Math.min((width * 3) / 4, canvas.height / Math.ceil(people.length / columns))
  people.forEach(({ id, nickName }, i) => {
    const box = { left: BOARD.width + (i % columns) * width, top: Math.floor(i / columns) * height, width, height }
    context.fillStyle = '#15303b'
    context.fillRect(box.left, box.top, width, height)
    const face = document.querySelector<HTMLVideoElement>(`[data-seat="${id}"] video`)
    if (face) draw(context, face, box)
    context.font = '14px sans-serif'
    context.fillStyle = '#fff'
    context.fillText(nickName, box.left + 6, box.top + height - 6, width - 12)
  })
}
