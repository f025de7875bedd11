import { WEBVIEW_BASEURL } from '@/data/config'
import { QR_POSTER_CONFIG } from '@/data/posters'
import { media, type RecordKeys } from '@/phone'
import { getAnswer } from '@/services/camps'
import { drawPoster, faceFor } from '@/ui/poster'

const WIDTH = 375

/** Draws the poster of a check-in, if it is still there. */
export async function drawCheckIn(canvas: HTMLCanvasElement, { id, url, name, qrconfig }: RecordKeys['ANSWER_ID']) {
  const layout = Object.entries(QR_POSTER_CONFIG).find(([key]) => key === qrconfig)?.[1]
  if (!layout) throw new Error(`no poster for ${qrconfig}`)
  const found = await getAnswer(id)
  if (found.code !== '0000') throw new Error(found.info)

  const { qrCode, avatar, text } = layout
  const [ground, face] = await Promise.all([media.pictureInfo(layout.bgUrl), faceFor(url)])
  const height = (WIDTH * ground.height) / ground.width
  const [left, top, side] = [avatar.size + avatar.x, avatar.size + avatar.y, 2 * avatar.size]
  await drawPoster(canvas, { width: WIDTH, height }, [
    { picture: ground.path, left: 0, top: 0, width: WIDTH, height },
    {
      qrCode: `${WEBVIEW_BASEURL}/activity?id=${id}`,
      left: WIDTH - qrCode.size + qrCode.x,
      top: height - qrCode.size + qrCode.y,
      side: qrCode.size,
    },
    { picture: face, left, top, width: side, height: side, round: true },
    { text: name, middle: left + avatar.size, baseline: side + text.y, size: text.size },
  ])
}
