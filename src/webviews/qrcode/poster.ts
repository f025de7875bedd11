/*
 * Turns an answer into a poster on a canvas. The answer's qrconfig picks a layout, the background
 * picture sets the height, and piecesOf converts the layout's units into CSS pixels for
 * drawPoster. The background comes first in the list, ahead of the code, the face and the texts.
 */
import { WEBVIEW_BASEURL } from '@/data/config'
import { media, type RecordKeys } from '@/phone'
import { drawPoster, faceFor, type Piece } from '@/ui/poster'
import { type Layout, QR_CONFIG } from './layouts'

type Answer = RecordKeys['ANSWER_ID']

/** Draws the poster of an answer, `width` CSS pixels wide. What was drawn before a failure stays. */
export async function drawAnswer(canvas: HTMLCanvasElement, answer: Answer, width: number) {
  const layout = QR_CONFIG[answer.qrconfig ?? '']
  // An unknown qrconfig, or none, ends here before the canvas is touched.
  if (!layout) throw new Error(`no poster for ${answer.qrconfig}`)
  const [ground, face] = await Promise.all([media.pictureInfo(layout.bgUrl), faceFor(answer.url)])
  const height = (width / ground.width) * ground.height
  await drawPoster(canvas, { width, height }, [
    { picture: ground.path, left: 0, top: 0, width, height },
    ...piecesOf({ ...answer, url: face }, layout, width, height),
  ])
}

function piecesOf(
  answer: Answer,
  { qrCode, avatar, text, courseText }: Layout,
  width: number,
  height: number,
): Piece[] {
  // Sizes are scaled by x alone, so the code and the face stay square even when the picture isn't
  // 375 to 1000.
  const unit = { x: width / 375, y: height / 1000 }
  const side = unit.x * qrCode.size
  // At 375 by 1000, activityRank has size 60, x 100 and y -70, which gives left 160 and top 130: a
  // negative y moves the face down.
  const face = {
    left: (avatar.size + avatar.x) * unit.x,
    top: avatar.size * unit.x - avatar.y * unit.y,
    width: avatar.size * unit.x,
    height: avatar.size * unit.x,
  }
  const pieces: Piece[] = [
    {
      qrCode: `${WEBVIEW_BASEURL}/activity?id=${answer.id}`,
      left: width - side - unit.x * qrCode.x,
      top: height - side - unit.y * qrCode.y,
      side,
    },
    { picture: answer.url, ...face, round: true },
    {
      text: answer.name,
      middle: face.left + face.width / 2,
      // the layouts count this distance in halves
      baseline: face.top + face.height + (text.y * unit.y) / 2,
      size: text.size * unit.x,
    },
  ]
  // Longer names get smaller letters: 10 characters are capped at 20 units, 14 get 15. An empty
  // name is skipped, so the length is never zero.
  if (answer.campName && courseText)
    pieces.push({
      text: answer.campName,
      left: courseText.x * unit.x,
      baseline: courseText.y * unit.y,
      size: Math.min(20, Math.floor(210 / answer.campName.length)) * unit.x,
    })
  return pieces
}
