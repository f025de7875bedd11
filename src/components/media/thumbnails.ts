/** What the media store makes small by itself: lists never load whole pictures and films. */

export const smallPicture = (url: string) =>
  url.includes('auto-orient') ? url : `${url}?x-oss-process=image/resize,w_100/auto-orient,1`

export const filmFrame = (url: string) => `${url}?x-oss-process=video/snapshot,t_10000,m_fast,w_100,h_100`
