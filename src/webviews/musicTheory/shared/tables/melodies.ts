import { keyNameOf } from './keys'

export interface Melody {
  time: string
  /** As the stave spells it. */
  key: string
  /** For `parseNotes`, as written under the signature. */
  notes: string
}

/** Three for each time signature, to be found by how long the bars are. */
export const BEATS: Record<string, string[]> = {
  '2/4': [
    'C5/4 G4/8 A4/8 | B4/8 C5/8 D5/4 | E5/8 D5/8 B4/4 | C5/2',
    'E4/8 E4/8 G4/4 | A4/8 G4/8 E4/4 | D4/8 E4/8 F4/8 D4/8 | C4/2',
    'G4/8. A4/16 G4/4 | E5/8 D5/8 C5/4 | D5/4 B4/8 G4/8 | C5/2',
  ],
  '3/4': [
    'C4/4 E4/4 G4/4 | A4/2 G4/4 | F4/4 D4/4 B3/4 | C4/2.',
    'G4/4 C5/8 B4/8 C5/4 | D5/4 E5/4 D5/4 | C5/4 A4/4 B4/4 | C5/2.',
    'E5/2 D5/4 | C5/4 B4/4 A4/4 | G4/4. A4/8 B4/4 | C5/2.',
  ],
  '4/4': [
    'C4/4 D4/4 E4/4 G4/4 | A4/4 G4/4 E4/2 | D4/4 E4/4 D4/4 G4/4 | C4/1',
    'G4/2 E4/4 G4/4 | C5/2. B4/4 | A4/4 G4/4 F4/4 D4/4 | C4/1',
    'E4/4. F4/8 G4/4 G4/4 | A4/8 B4/8 C5/4 G4/2 | F4/4 E4/4 D4/4 D4/4 | C4/1',
  ],
  '3/8': [
    'C5/8 D5/8 E5/8 | G4/4. | A4/8 B4/8 G4/8 | C5/4.',
    'E5/4 D5/8 | C5/4 B4/8 | A4/8 G4/8 B4/8 | C5/4.',
    'G4/8 C5/8 E5/8 | D5/4 B4/8 | G4/16 A4/16 B4/8 D5/8 | C5/4.',
  ],
  '6/8': [
    'C5/4 G4/8 A4/4 B4/8 | C5/8 B4/8 A4/8 G4/4. | F4/4 D4/8 C4/4.',
    'E4/8 F4/8 G4/8 C5/4. | A4/8 G4/8 F4/8 E4/4. | D4/4 B3/8 C4/4.',
    'G4/4. E4/8 F4/8 G4/8 | A4/8 B4/8 C5/8 D5/4 B4/8 | C5/2.',
  ],
  '9/8': [
    'C5/8 D5/8 E5/8 G4/4. E5/4 C5/8 | D5/4 B4/8 G4/4. C5/4.',
    'E4/4 G4/8 C5/4 B4/8 A4/4 G4/8 | F4/8 E4/8 D4/8 G4/4 B3/8 C4/4.',
    'G4/4. A4/8 B4/8 C5/8 D5/4. | E5/4 D5/8 C5/8 B4/8 A4/8 C5/4.',
  ],
}

/** One for each key, with the notes that only it has, to its tonic. */
const TUNES: Record<string, string> = {
  C大调: '2/4 E4/8 F4/8 G4/4 | A4/8 G4/8 E4/4 | F4/8 D4/8 B3/4 | C4/2',
  a和声小调: '2/4 A4/4 C5/4 | B4/8 A4/8 #G4/4 | A4/8 E4/8 F4/8 #G4/8 | A4/2',
  G大调: '3/4 D5/4 B4/4 G4/4 | C5/4 A4/4 F4/4 | D4/4 G4/4 A4/4 | G4/2.',
  d旋律小调: '2/4 D5/4 A4/4 | F4/8 G4/8 A4/4 | A4/8 nB4/8 #C5/4 | D5/2',
  D大调: '4/4 F4/4 A4/4 D5/4 A4/4 | B4/4 G4/4 A4/2 | G4/4 F4/4 E4/4 C4/4 | D4/1',
  E大调: '2/4 E4/8 G4/8 B4/4 | C5/8 A4/8 B4/4 | A4/8 G4/8 F4/8 D4/8 | E4/2',
  b和声小调: '3/4 B4/4 D5/4 F5/4 | E5/4 D5/4 C5/4 | F4/4 G4/4 #A4/4 | B4/2.',
  e旋律小调: '4/4 E4/4 G4/4 B4/4 G4/4 | A4/4 G4/4 F4/2 | B4/4 #C5/4 #D5/4 B4/4 | E5/1',
  F大调: '3/4 A4/4 C5/4 F5/4 | D5/4 B4/4 C5/4 | G4/4 A4/4 E4/4 | F4/2.',
  c和声小调: '2/4 C5/4 E5/4 | D5/8 C5/8 G4/4 | G4/8 A4/8 nB4/4 | C5/2',
  g旋律小调: '3/4 G4/4 B4/4 D5/4 | C5/4 B4/4 A4/4 | D5/4 nE5/4 #F5/4 | G5/2.',
  '♭G大调': '2/4 G4/8 B4/8 D5/4 | E5/8 C5/8 D5/4 | C5/8 B4/8 A4/8 F4/8 | G4/2',
  f旋律小调: '4/4 F4/4 A4/4 C5/4 A4/4 | B4/4 A4/4 G4/2 | C5/4 nD5/4 nE5/4 C5/4 | F5/1',
  '♯f和声小调': '2/4 F4/4 A4/8 C5/8 | D5/8 B4/8 C5/4 | C5/8 D5/8 #E5/4 | F5/2',
  A大调: '3/4 C5/4 E5/4 A5/4 | F5/4 D5/4 E5/4 | D5/4 B4/4 G4/4 | A4/2.',
  '♯c旋律小调': '2/4 C5/4 E5/8 G5/8 | F5/8 E5/8 D5/4 | G4/8 #A4/8 #B4/4 | C5/2',
  B大调: '4/4 B4/4 D5/4 F5/4 D5/4 | E5/4 C5/4 D5/2 | C5/4 B4/4 A4/4 F4/4 | B4/1',
  '♭e旋律小调': '3/4 E4/4 G4/4 B4/4 | A4/4 G4/4 F4/4 | B4/4 nC5/4 nD5/4 | E5/2.',
  '♯g和声小调': '2/4 G4/4 B4/8 D5/8 | C5/8 B4/8 A4/4 | D5/8 E5/8 ##F5/4 | G5/2',
  '♭B大调': '4/4 F4/4 B4/4 D5/4 B4/4 | E5/4 C5/4 D5/2 | C5/4 A4/4 F4/4 A4/4 | B4/1',
  '♭A大调': '3/4 E4/4 A4/4 C5/4 | D5/4 B4/4 C5/4 | B4/4 G4/4 E4/4 | A4/2.',
}
export const tonalityKeys = Object.keys(TUNES)

/** "♯f和声小调" → "#f" */
export const tonicOf = (key: string) =>
  key
    .replace('♯', '#')
    .replace('♭', 'b')
    .replace(/[^#bA-Ga-g]/g, '')

/** The melody that a question speaks of in its third title: "241" is the second one in 2/4. */
export function melodyOf(title3: string): Melody {
  const [time = '', ...words] = (TUNES[title3] ?? '').split(' ')
  if (time) return { time, key: keyNameOf(tonicOf(title3)), notes: words.join(' ') }
  const [beats, unit, place] = [...title3]
  return { time: `${beats}/${unit}`, key: 'C', notes: BEATS[`${beats}/${unit}`]![Number(place)]! }
}
