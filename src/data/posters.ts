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

interface ReferralLayout {
  /** Of the poster's width. */
  units: number
  /** From the upper left corner, one drawn over the other. */
  pieces: [what: 'strip' | 'avatar' | 'qrCode', left: number, top: number, width: number, height: number][]
}

/** What lies over the picture of an invitation. */
export const REFERRAL_POSTER_LAYOUTS: Record<'carousel' | 'ownPhoto', ReferralLayout> = {
  carousel: {
    units: 300,
    pieces: [
      ['strip', 14, 320, 280, 80],
      ['avatar', 15, 345, 30, 30],
      ['qrCode', 222, 330, 60, 60],
    ],
  },
  ownPhoto: {
    units: 380,
    pieces: [
      ['avatar', 20, 445, 40, 40],
      ['strip', 40, 420, 320, 90],
      ['qrCode', 290, 430, 60, 60],
    ],
  },
}
