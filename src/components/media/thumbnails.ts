/** What the media store makes small by itself: pages never load whole pictures and films. Lists show them on up to 276 dots. */

export const smallPicture = (url: string, width = 300) =>
  url.includes('auto-orient') ? url : `${url}?x-oss-process=image/resize,w_${width}/auto-orient,1`

export const filmFrame = (url: string) => `${url}?x-oss-process=video/snapshot,t_10000,m_fast,w_300,h_300`
