import {
  above,
  intervalName,
  midiOf,
  parseNoteName,
  placeOf,
  signature,
  signsOf,
  type Spelled,
} from '../../shared/music'

/**
 * What a lesson may claim: "C4 E4 = 大三", "E4 G4 C5 = 大六和弦", "C4 D4 … C5 = 大调", "D大调 = ♯F ♯C", "4. = 4 8" (lengths),
 * "#F4 ~ bG4" (the same key). Answers what is true instead.
 */
export function disprove(fact: string): string | undefined {
  const [left = '', claim = ''] = fact.split(/ [=~] ?/)
  const truth = fact.includes('~') ? sameKey(left, claim) : /^\d/.test(left) ? lengths(left, claim) : name(left)
  return truth === claim ? undefined : truth
}

const sameKey = (left: string, claim: string) =>
  midiOf(parseNoteName(left)) === midiOf(parseNoteName(claim)) ? claim : 'another key'

/** In thirty-seconds. */
const total = (text: string) =>
  text.split(' ').reduce((sum, word) => sum + (32 / parseInt(word)) * (word.includes('.') ? 1.5 : 1), 0)
const lengths = (left: string, claim: string) => (total(left) === total(claim) ? claim : `${total(left)}/32`)

function name(left: string) {
  if (/[大小]调$/.test(left)) return signsOfKey(left)
  const notes = left.split(' ').map(parseNoteName)
  if (notes.length === 2) return intervalName(notes[0]!, notes[1]!)
  return notes.length < 5 ? chordName(notes) : scaleName(notes)
}

/** "Bb大调" as the stave spells keys, "d小调" with a small letter. */
function signsOfKey(key: string) {
  const letters = key.slice(0, -2)
  const isMinor = key.endsWith('小调')
  const signs = signature(signsOf(letters[0]!.toUpperCase() + letters.slice(1) + (isMinor ? 'm' : '')))
  return Object.entries(signs)
    .map(([letter, sign]) => (sign === '#' ? '♯' : '♭') + letter)
    .join(' ')
}

const CHORDS: Record<string, string> = {
  '大三 小三': '大',
  '小三 大三': '小',
  '小三 小三': '减',
  '大三 大三': '增',
  '大三 小三 小三': '大小',
  '大三 小三 大三': '大大',
  '小三 大三 小三': '小小',
  '小三 小三 大三': '减小',
  '小三 小三 小三': '减减',
}
const FORMS = { 3: ['三', '六', '四六'], 4: ['七', '五六', '三四', '二'] }

/** Its lowest notes move up until it stands in thirds. */
function chordName(notes: Spelled[]) {
  const forms = FORMS[notes.length as 3 | 4]
  let chord = notes
  for (let moved = 0; moved < chord.length; moved++) {
    const thirds = chord.slice(1).map((note, i) => intervalName(chord[i]!, note))
    const quality = CHORDS[thirds.join(' ')]
    // after one move the fifth was lowest of a triad, after two the third
    if (quality) return `${quality}${forms[(chord.length - moved) % chord.length]}和弦`
    const [lowest, ...others] = chord
    chord = [...others, above(lowest!, 7, 12)!]
  }
  return 'no chord'
}

const SCALES: Record<string, string> = {
  '2212221': '大调',
  '2122122': '自然小调',
  '2122131': '和声小调',
  '2122221': '旋律小调',
  '22323': '宫调式',
  '23232': '商调式',
  '32322': '角调式',
  '23223': '徵调式',
  '32232': '羽调式',
}
function scaleName(notes: Spelled[]) {
  const steps = notes.slice(1).map((note, i) => midiOf(note) - midiOf(notes[i]!))
  const isSpelled = notes.length < 8 || notes.every((note, i) => placeOf(note) === placeOf(notes[0]!) + i)
  return (isSpelled && SCALES[steps.join('')]) || `steps ${steps.join('')}`
}
