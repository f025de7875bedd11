import { files, media } from '@/phone'
import { drawQrCode } from './qrCode'

/** An address or a file; `round` cuts the circle out of it. */
interface PicturePiece {
  picture: string
  left: number
  top: number
  width: number
  height: number
  round?: boolean
}
interface CodePiece {
  qrCode: string
  left: number
  top: number
  side: number
}
/** Begins at `left`, or stands round `middle`, as far as the edges allow. */
type TextPiece = { text: string; baseline: number; size: number; colour?: string } & (
  { left: number } | { middle: number }
)
/** Placed in the poster's units, from its upper left corner. */
export type Piece = PicturePiece | CodePiece | TextPiece

export interface PosterSize {
  width: number
  height: number
  /** Pixels for each unit. As many as the densest phones have, unless told: who gets the poster may have one. */
  density?: number
}

async function load(source: string) {
  // a copy of its own: what another page has shown may come without its host's leave to be drawn and saved
  const { path } = await media.pictureInfo(source)
  const image = new Image()
  image.src = await files.address(path)
  await image.decode()
  return image
}

/** Draws the pieces one over the other on white. When a picture can't be read it rejects, and keeps what lies below it. */
export async function drawPoster(
  canvas: HTMLCanvasElement,
  { width, height, density = 3 }: PosterSize,
  pieces: Piece[],
) {
  const pictures = pieces.map((piece) => ('picture' in piece ? load(piece.picture) : undefined))
  // all are on their way; the first that fails is told below
  pictures.forEach((picture) => picture?.catch(() => {}))

  canvas.width = width * density
  canvas.height = height * density
  const context = canvas.getContext('2d')!
  context.fillStyle = '#fff'
  context.fillRect(0, 0, canvas.width, canvas.height)
  for (const [i, piece] of pieces.entries()) {
    if ('qrCode' in piece) {
      drawQrCode(context, piece.qrCode, piece.left * density, piece.top * density, piece.side * density)
      continue
    }
    const picture = await pictures[i]
    context.save()
    context.scale(density, density)
    if ('text' in piece) drawText(context, piece, width)
    else drawPicture(context, piece, picture!)
    context.restore()
  }
}

function drawText(context: CanvasRenderingContext2D, piece: TextPiece, width: number) {
  const { text, size, colour = '#fff', baseline } = piece
  context.fillStyle = colour
  context.font = `${size}px 黑体`
  const length = context.measureText(text).width
  const left = 'left' in piece ? piece.left : Math.min(piece.middle - length / 2, width - size / 2 - length)
  context.fillText(text, Math.max(left, 0), baseline)
}

function drawPicture(context: CanvasRenderingContext2D, piece: PicturePiece, picture: HTMLImageElement) {
  const { left, top, width, height, round } = piece
  if (round) {
    context.beginPath()
    context.ellipse(left + width / 2, top + height / 2, width / 2, height / 2, 0, 0, 2 * Math.PI)
    context.clip()
  }
  context.drawImage(picture, left, top, width, height)
}

/** The poster as a file, to be shown and shared. */
export async function savePoster(canvas: HTMLCanvasElement, path = '_doc/poster.png'): Promise<string> {
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve))
  if (!picture) throw new Error('the poster could not be encoded')
  await files.write(path, picture)
  return path
}
