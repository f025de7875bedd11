/*
 * Picks keys and asks for a note or a triad on a random degree of each, to be written on an empty
 * staff without a signature. The answers are spelled from the rising scale of the key, so their
 * accidentals are written out. Titles are split into the accidental and the rest, and for chords
 * also into the figures.
 */
import { LETTERS, parseNoteName, placeOf } from '../../shared/music'
import type { ToneNote } from '../../shared/records'
import { newQuestion, onStaff, pick, type CreateQuestions } from './question'
import { isMajor } from '../../shared/tables/keys'
import { scale, type Scale } from '../../shared/tables/scale'

const scaleDegreeNames = ['主音', '上主音', '中音', '下属音', '属音', '下中音', '导音']
const degreeNumerals = ['Ⅰ', 'Ⅱ', 'Ⅲ', 'Ⅳ', 'Ⅴ', 'Ⅵ', 'Ⅶ']
/** With the letters from the root to each note. */
const chordPositions = [
  { name: '原位和弦', figure: '', steps: [0, 2, 4] },
  { name: '六和弦', figure: '6', steps: [-5, -3, 0] },
  { name: '四六和弦', figure: '46', steps: [-3, 0, 2] },
]

/** Up a melodic scale has other notes than down: nobody could tell which are meant. */
const keys = scale.filter(({ type2 }) => type2 !== '旋律小调')

/** Notes and triads of a key, to be written. */
export const createkeyInStepQuestion: CreateQuestions = (type, count, { score } = {}) =>
  pick(count, keys).map((key) => {
    const label = keyLabel(key)
    // "#f" leaves "#" and "C" leaves "". The label begins with the same sign, so cutting off its
    // length gives the title without it.
    const sharp = key.type1.slice(0, -1)
    const place = Math.floor(7 * Math.random())

    if (type !== 'SingalChordConstruction') {
      const title2 = `${label}:${scaleDegreeNames[place]}`
      return newQuestion(type, score, {
        title1: '写出调内音级',
        title2,
        title5: { sharp, title: title2.slice(sharp.length) },
        tag1: label,
        tag2: scaleDegreeNames[place],
        question: onStaff([]),
        questionAnswer: { content: [{ ...parseNoteName(key.upStep[place]!), duration: '1' }] },
      })
    }

    const numeral = degreeNumerals[place]!
    const { name, figure, steps } = pick(1, chordPositions)[0]!
    // Taking the string apart gives its characters: "46" becomes sub "4" and sup "6", "6" only a
    // sub, and an empty figure neither.
    const [sub = '', sup = ''] = figure
    return newQuestion(type, score, {
      title1: '写出调内和弦',
      title2: `${label}:${numeral}${figure}`,
      title5: { sharp, title: `${label.slice(sharp.length)}: ${numeral}`, sub, sup },
      tag1: label,
      tag2: name,
      tag3: numeral,
      question: onStaff([]),
      questionAnswer: { content: notesFrom(key, place, steps) },
    })
  })

/** "C自然大", "#f和小" */
function keyLabel({ type1, type2 }: Scale) {
  // Melodic scales are filtered out above, so whatever isn't harmonic here is natural, major keys
  // included.
  const form = type2 === '和声小调' ? '和' : '自然'
  return type1 + form + (isMajor(type1) ? '大' : '小')
}

/** Notes of the key, so many letters from one of its degrees. */
function notesFrom({ upStep }: Scale, degree: number, steps: number[]): ToneNote[] {
  const notes = upStep.map(parseNoteName)
  // Steps count letters, not semitones, and the octave follows from the place: on C4 the steps -3,
  // 0, 2 give G3, C4 and E4.
  return steps.map((step) => {
    const place = placeOf(notes[degree]!) + step
    const tone = LETTERS[place % 7]!
    // The sign comes from the scale by letter, whatever the octave. So the raised seventh of a
    // harmonic minor goes into its chords: in A minor the triad on E has G sharp. All seven
    // letters must be in `upStep`, or `find` comes back empty and this throws.
    const { sharp } = notes.find((note) => note.tone === tone)!
    return { tone, pitch: String(Math.floor(place / 7)), sharp, duration: '1' }
  })
}
