import { WEB_HOST } from './config'

export interface Place {
  size: number
  x: number
  y: number
}
export interface PosterLayout {
  bgUrl: string
  qrCode: Place
  avatar: Place
  text: Place
}

/**
 * Share posters by their key. A poster is 375 units wide. The code is a square, placed from the lower right corner;
 * the avatar a circle of radius `size`, placed from the upper left; the name stands centred under it.
 */
export const QR_POSTER_CONFIG: Record<'activity21' | 'activityRank', PosterLayout> = {
  activity21: {
    bgUrl: `${WEB_HOST}/appResource/tolv/qrcodeBg.png`,
    qrCode: { size: 75, x: -30.5, y: -130 },
    avatar: { size: 45, x: 210, y: -30 },
    text: { size: 18, x: 0, y: 40 },
  },
  activityRank: {
    bgUrl: `${WEB_HOST}/appResource/tolv/qrcode_rank.png`,
    qrCode: { size: 70, x: -36, y: -23 },
    avatar: { size: 35, x: 120, y: 60 },
    text: { size: 18, x: 0, y: 120 },
  },
}
