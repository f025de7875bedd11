import { media } from '@/phone'

/** The app's one player for listening, so that no two pages sound at once. */
export const sharedAudio = media.createPlayList({ autoplay: true })
