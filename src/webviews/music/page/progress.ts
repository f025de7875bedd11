import { formatDateTime } from '@/data/dates'
import { storage } from '@/phone'

/** Tells the diagnostic dump how far the newest take came. */
export const saveCurrentMusicProgress = (step: string) =>
  storage.set('MUSIC_TRAIN_ANALYSIS_PROGRESS', `${step}_${formatDateTime(new Date())}`)
