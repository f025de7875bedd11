import { WEB_HOST } from '@/data/config'
import { REFERRAL_POSTER_LAYOUTS } from '@/data/posters'
import type { Scene } from '@/phone'
import { me } from '@/services/currentUser'
import { shareOut } from '@/ui'
import { drawPoster, faceFor, savePoster, type Piece } from '@/ui/poster'

const STRIP = '/static/myStudent/er.png'
/** Friends see it as wide as their phone, not as narrow as it stands here. */
const DENSITY = 4

/** Draws the user's invitation over the pictures, and answers a function that makes the file of it. */
export async function createdQr(
  canvas: HTMLCanvasElement,
  kind: keyof typeof REFERRAL_POSTER_LAYOUTS,
  size: { width: number; height: number },
  pictures: Piece[],
) {
  const { objectId, avatarUrl } = me()
  const { units, pieces } = REFERRAL_POSTER_LAYOUTS[kind]
  const unit = Number((size.width / units).toFixed(2))
  const face = await faceFor(avatarUrl)
  const invitation = pieces.map(([what, ...place]): Piece => {
    const [left, top, width, height] = place.map((units) => units * unit) as [number, number, number, number]
    if (what === 'qrCode')
      return { qrCode: `${WEB_HOST}/campWebRoute/inviteGift?formUserId=${objectId}`, left, top, side: width }
    return { picture: what === 'strip' ? STRIP : face, left, top, width, height, round: what === 'avatar' }
  })
  await drawPoster(canvas, { ...size, density: DENSITY }, [...pictures, ...invitation])
  return () => savePoster(canvas)
}

export const sharePngWeixin = (poster: string, scene: Scene) =>
  shareOut({ type: 'image', pictures: [poster] }, scene, { missing: '微信应用未安装！！！' })
