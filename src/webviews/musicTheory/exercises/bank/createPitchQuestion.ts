/*
 * Turns rows of the pitch table into questions in one of two directions. To write a note, the
 * staff starts empty and the parsed note is the answer; to name it, the note stands on the staff
 * and its name, split into keys, is the answer.
 */
import { parseNoteName } from '../../shared/music'
import { newQuestion, onStaff, pick, type CreateQuestions } from './question'
import { pitch } from '../../shared/tables/pitch'

/** Single notes: to be named, or to be written. */
export const createPitchQuestion: CreateQuestions = (type, count, { score } = {}) =>
  pick(count, pitch).map(({ itName, musicName, groupName }) => {
    const note = { ...parseNoteName(itName), duration: '1' }
    if (type === 'noteconstruction')
      return newQuestion(type, score, {
        title1: '根据指定音符在乐谱上构建音符',
        title2: musicName,
        tag1: groupName,
        question: onStaff([]),
        questionAnswer: { content: [note] },
      })
    return newQuestion(type, score, {
      title1: '请辨认下列音符:',
      tag1: groupName,
      question: onStaff([note]),
      questionAnswer: { content: noteNameOf(musicName) },
    })
  })

/** "#c1" as the keys give it. */
function noteNameOf(musicName: string) {
  // "#c1" gives "#", "c" and "1"; a bare "B" gives "", "B" and "". The case of the letter is kept,
  // as it tells octaves apart. A name that doesn't match leaves all three empty instead of
  // throwing.
  const [, accidental = '', keyName = '', group = ''] = /^([#b]?)([A-Ga-g])(\d?)$/.exec(musicName) ?? []
  return { keyName, group, accidental }
}
