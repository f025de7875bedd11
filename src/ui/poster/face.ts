import { media } from '@/phone'

const NOBODY = '/static/musician/defaultAvatar.png'

/** The picture of a person, for a poster. Without one, or when its host keeps it, the poster shows the default one. */
export const faceFor = (url?: string): Promise<string> =>
  url
    ? media.pictureInfo(url).then(
        ({ path }) => path,
        () => NOBODY,
      )
    : Promise.resolve(NOBODY)
