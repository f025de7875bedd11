import type { Place, PosterLayout } from '@/data/posters'

/** The code is placed from the lower right corner. */
export interface Layout extends PosterLayout {
  /** For the name of a camp. */
  courseText?: Place
}

const place = (size: number, x: number, y: number): Place => ({ size, x, y })

/** A poster is 375 units wide and 1000 high. */
export const QR_CONFIG: Record<string, Layout | undefined> = {
  activity21: {
    bgUrl: '/static/qrcode_bg.png',
    qrCode: place(75, 30, 195),
    avatar: place(80, 175, 100),
    text: place(18, 0, 75),
  },
  homeWork: {
    bgUrl: '/static/qrcode_homeWork.png',
    qrCode: place(75, 30, 245),
    avatar: place(80, 175, 100),
    text: place(18, 0, 75),
    courseText: place(16, 30, 125),
  },
  activityRank: {
    bgUrl: '/static/qrcode_rank.png',
    qrCode: place(70, 40, 40),
    avatar: place(60, 100, -70),
    text: place(18, 0, 75),
  },
}
