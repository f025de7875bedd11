import { parseNoteName } from '../../shared/music'
import type { ToneNote } from '../../shared/records'
import { accidentalTitle, newQuestion, onStaff, pick, type CreateQuestions } from './question'
import { scale } from '../../shared/tables/scale'

/** Scales: their type is to be named, or they are to be written. */
export const createScaleQuestion: CreateQuestions = (type, count, { score } = {}) =>
  pick(count, scale).map(({ type1, type2, keyName, up, upStep }) => {
    const title5 = accidentalTitle(type1, type2)
    if (type === 'scaleconstruction')
      return newQuestion(type, score, {
        title1: '根据指定调式名称在乐谱上构建音阶',
        title2: type1 + type2,
        title5,
        tag1: type2,
        question: onStaff([], keyName),
        questionAnswer: { keySignature: keyName, content: [...octaves(up, keyName), ...octaves(upStep, '')] },
      })
    return newQuestion(type, score, {
      title1: '请辨认下列音阶类型:',
      title5,
      tag1: type2,
      question: onStaff(notesOf(up), keyName),
      questionAnswer: { content: type2 },
    })
  })

const notesOf = (names: string[]): ToneNote[] => names.map((name) => ({ ...parseNoteName(name), duration: '1' }))

/** The two octaves in which there is room for a scale between F3 and E6. `key`: the signature that belongs to the notes. */
function octaves(names: string[], key: string) {
  const toneList = notesOf(names)
  const up = /[FGAB]/.test(toneList[0]!.tone) ? -1 : 1
  const moved = toneList.map((note) => ({ ...note, pitch: String(Number(note.pitch) + up) }))
  return [toneList, moved].map((notes) => ({ toneList: notes, key }))
}
