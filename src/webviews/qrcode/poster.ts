import { WEBVIEW_BASEURL } from '@/data/config'
import { request, type RecordKeys } from '@/phone'
import { type Layout, QR_CONFIG } from './layouts'
import { drawQrCode } from '@/ui/poster/qrCode'

type Answer = RecordKeys['ANSWER_ID']

const FONT = '黑体'
const COLOUR = '#fff'

const NO_AVATAR = '/static/musician/defaultAvatar.png'

/** Rejects when the picture can't be loaded. */
export async function loadImg(src: string): Promise<HTMLImageElement> {
  const image = new Image()
  image.src = src
  await image.decode()
  return image
}

/** Fetched anew: a copy that another page has shown may come without its host's leave to be drawn and saved. */
async function loadAvatar(url: string) {
  const { status, data } = await request({ url: url || NO_AVATAR, receive: 'bytes' })
  if (status !== 200) throw new Error(`no avatar: ${status}`)
  const address = URL.createObjectURL(new Blob([data as ArrayBuffer]))
  return loadImg(address).finally(() => URL.revokeObjectURL(address))
}

/** Draws the poster of an answer, `width` CSS pixels wide. What was drawn before a failure stays. */
export async function drawPoster(canvas: HTMLCanvasElement, answer: Answer, width: number, ratio: number) {
  const layout = QR_CONFIG[answer.qrconfig ?? '']
  if (!layout) throw new Error(`no poster for ${answer.qrconfig}`)
  const ground = await loadImg(layout.bgUrl)
  const height = (width / ground.naturalWidth) * ground.naturalHeight
  Object.assign(canvas.style, { width: `${width}px`, height: `${height}px` })
  canvas.width = width * ratio
  canvas.height = height * ratio

  const context = canvas.getContext('2d')!
  context.drawImage(ground, 0, 0, canvas.width, canvas.height)
  const unit = { x: width / 375, y: height / 1000, ratio }
  const side = unit.x * layout.qrCode.size
  drawQrCode(
    context,
    `${WEBVIEW_BASEURL}/activity?id=${answer.id}`,
    (width - side - unit.x * layout.qrCode.x) * ratio,
    (height - side - unit.y * layout.qrCode.y) * ratio,
    side * ratio,
  )
  drawAuthor(context, layout, unit, answer, await loadAvatar(answer.url))
}

function drawAuthor(
  context: CanvasRenderingContext2D,
  { avatar, text, courseText }: Layout,
  unit: { x: number; y: number; ratio: number },
  { name, campName }: Answer,
  picture: HTMLImageElement,
) {
  const { ratio } = unit
  // the layouts were made on screens of ratio 2, and count these two in canvas pixels
  const radius = (avatar.size * unit.x * ratio) / 2
  const below = (text.y * unit.y * ratio) / 2
  const left = (avatar.size + avatar.x) * unit.x * ratio
  const top = (avatar.size * unit.x - avatar.y * unit.y) * ratio

  context.fillStyle = COLOUR
  const size = text.size * ratio * unit.x
  context.font = `${size}px ${FONT}`
  // under the middle of the avatar, as far as the edge allows
  const half = context.measureText(name).width / 2
  const middle = Math.min(left + radius, context.canvas.width - size / 2 - half)
  context.fillText(name, middle - half, top + 2 * radius + below)
  if (campName && courseText) {
    context.font = `${Math.min(20, Math.floor(210 / campName.length)) * ratio * unit.x}px ${FONT}`
    context.fillText(campName, courseText.x * unit.x * ratio, courseText.y * unit.y * ratio)
  }

  context.save()
  context.beginPath()
  context.arc(left + radius, top + radius, radius, 0, 2 * Math.PI)
  context.clip()
  context.drawImage(picture, left, top, 2 * radius, 2 * radius)
  context.restore()
}
