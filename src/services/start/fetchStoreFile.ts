import { MUSIC_BASE_URL } from '@/data/config'
import { httpAjax } from '../request'

const sixDigits = () => String(Math.floor(Math.random() * 1e6)).padStart(6, '0')

/** A JSON file of the score store as it is now, past every cache on the way. */
export const fetchStoreFile = <T>(path: string) =>
  httpAjax<T>(`${MUSIC_BASE_URL}/${path}?ver=${sixDigits()}`, 'GET', {}, true)
