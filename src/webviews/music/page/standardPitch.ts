import { storage } from '@/phone'

/** The frequency of A4 that somebody has chosen in the settings. */
export const standardPitch = () => parseInt(storage.get('MUSIC_SCORE_TEST_PARAMS')?.frequency ?? '') || 440
