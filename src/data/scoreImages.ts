const TURNED = /\/rotate,(\d+)$/

/** Which page of music a picture shows, however it is turned. Older addresses don't ask for it upright. */
export const pageOf = (src: string): string => src.replace(TURNED, '').replace(/\?x-oss-process=.*/s, '')

/** By how many quarters it is turned, clockwise. */
export const turnsOf = (src: string): number => Number(TURNED.exec(src)?.[1] ?? 0) / 90
