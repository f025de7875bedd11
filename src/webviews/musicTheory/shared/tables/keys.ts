/** Sharps from none to seven, then flats from one. */
export const MAJOR = 'C G D A E B #F #C F bB bE bA bD bG bC'.split(' ')
export const MINOR = 'a e b #f #c #g #d #a d g c f bb be ba'.split(' ')

export const isMajor = (name: string) => /[A-G]/.test(name)
/** As the stave spells it: "Bb", "F#m". */
export const keyNameOf = (name: string) => name.slice(-1).toUpperCase() + name.slice(0, -1) + (isMajor(name) ? '' : 'm')
