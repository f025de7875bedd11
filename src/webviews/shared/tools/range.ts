/** The highest note that the tools show. */
export const HIGHEST = 83
/** What lies below counts as silence, like 0. */
export const LOWEST = 36
/** Where the needle rests meanwhile, in semitones. */
export const AT_REST = -0.6
