const TURNED = /\/rotate,(\d+)$/

/** Which page of music a picture shows, however it is turned. */
export const pageOf = (src: string): string => src.replace(TURNED, '')

/** By how many quarters it is turned, clockwise. */
export const turnsOf = (src: string): number => Number(TURNED.exec(src)?.[1] ?? 0) / 90
