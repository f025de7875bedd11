import { encode } from 'uqr'

/** White modules round the code, without which a camera doesn't find it on a coloured ground. */
const MARGIN = 2

/** Draws a QR code as a square. Its modules end on whole pixels, or their edges would blur. */
export function drawQrCode(context: CanvasRenderingContext2D, text: string, left: number, top: number, side: number) {
  const { data, size } = encode(text, { border: MARGIN })
  const edge = (start: number, i: number) => Math.round(start + (i * side) / size)
  context.fillStyle = '#fff'
  context.fillRect(left, top, side, side)
  context.fillStyle = '#000'
  data.forEach((row, y) =>
    row.forEach((isDark, x) => {
      if (!isDark) return
      const [fromX, fromY] = [edge(left, x), edge(top, y)]
      context.fillRect(fromX, fromY, edge(left, x + 1) - fromX, edge(top, y + 1) - fromY)
    }),
  )
}
