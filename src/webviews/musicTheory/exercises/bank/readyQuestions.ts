/*
 * Turns short texts from a JSON file into questions. The type selects the file and the reader;
 * texts are drawn at random first, so only those that are needed get parsed, and newQuestion
 * completes what the reader returns. One reader removes the bar lines and asks for their places,
 * the other keeps them as marks on the last note of each bar.
 */
import { loadStaticJson } from '../../shared/loadStaticJson'
import type { Questioninfo, Staff, ToneNote } from '../../shared/records'
import { parseNotes } from '../../shared/parseNotes'
import { newQuestion, pick } from './question'

/**
 * What a reader has to supply; newQuestion fills in the other fields.
 */
type Ready = Pick<Questioninfo, 'title1' | 'tag1' | 'question' | 'questionAnswer'>

const staff = (TimeSignature: string, toneList: ToneNote[]): { initQuestion: Staff } => ({
  initQuestion: { TimeSignature, Clef: 'treble', toneList },
})

/** "2/4 C5/4 G4/8 A4/8 | …": the lines are taken out, and their places are the answer. Place 3 is behind the third note. */
function barLineQuestion(text: string): Ready {
  const [time = '', ...words] = text.split(' ')
  const items = parseNotes(words.join(' '))
  // These indexes still count the lines themselves, so each is lowered by the number of lines
  // before it. With three notes, a line, two notes and a line, the indexes 3 and 6 become the
  // places 3 and 5.
  const places = items.flatMap((item, i) => (item === 'barLine' ? [i] : []))
  return {
    title1: '请根据拍号给旋律画上小节线',
    tag1: 'drawbarline',
    question: staff(time, items.filter((item) => item !== 'barLine') as ToneNote[]),
    questionAnswer: { content: places.map((place, before) => place - before) },
  }
}

/** "4 8 8 | 4. 8": a rhythm in 2/4. */
function dictationQuestion(text: string): Ready {
  const words = text.split(' ')
  return {
    title1: '请听写下列节奏',
    tag1: 'dictatetempo',
    question: staff('2/4', text.split(' | ').flatMap(barOf)),
    questionAnswer: {
      content: words.flatMap((word) => {
        // Line and dot are entries of their own in the answer: "4. 8 |" becomes 4, point, 8,
        // barLine.
        if (word === '|') return 'barLine'
        return word.endsWith('.') ? [word.slice(0, -1), 'point'] : word
      }),
    },
  }
}

/** The notes of a bar as they sound, with a beam over what belongs to one beat. */
function barOf(text: string): ToneNote[] {
  // Counted in quarter notes from the start of the bar.
  let beats = 0
  const placed = text.split(' ').map((word) => {
    const isDotted = word.endsWith('.')
    // A dotted quarter becomes 2.666667, which lasts 4 / 2.666667, about 1.5 beats.
    const duration = isDotted ? (Number(word) / 1.5).toFixed(6) : word
    // Read before the sum moves on, because a note belongs to the beat in which it begins.
    const beat = Math.floor(beats)
    beats += 4 / parseFloat(duration)
    const note: ToneNote = { tone: 'F', pitch: 4, sharp: '', duration, ...(isDotted && { point: 1 }) }
    return { note, beam: parseInt(word) > 4 && !word.endsWith('r') ? beat : -1 }
  })
  // A second pass, since the first note of a beam carries the size of the whole group. In "8 8 4"
  // the first eighth gets 2; in "4. 8" the eighth is alone in its beat and gets none.
  return placed.map(({ note, beam }, i) => {
    const joined = placed.filter((other) => other.beam === beam).length
    const isFirst = beam >= 0 && placed[i - 1]?.beam !== beam
    return {
      ...note,
      ...(isFirst && joined > 1 && { group: joined }),
      ...(i === placed.length - 1 && { barLine: '1' as const }),
    }
  })
}

/**
 * The keys are also the types that readyQuestions accepts. A reader receives one text of its file.
 */
const READY = {
  drawbarline: { file: 'drawBarLine', read: barLineQuestion },
  dictatetempo: { file: 'dictateTempo', read: dictationQuestion },
}

/** Questions that were written by hand. */
export async function readyQuestions(type: keyof typeof READY, count: number, score?: number) {
  const { file, read } = READY[type]
  return pick(count, await loadStaticJson<string[]>(file)).map((text) => newQuestion(type, score, read(text)))
}
