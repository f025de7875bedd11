/** What the media store makes small by itself: lists never load whole pictures and films. A phone shows them on up to 276 dots. */

export const smallPicture = (url: string) =>
  url.includes('auto-orient') ? url : `${url}?x-oss-process=image/resize,w_300/auto-orient,1`

export const filmFrame = (url: string) => `${url}?x-oss-process=video/snapshot,t_10000,m_fast,w_300,h_300`
