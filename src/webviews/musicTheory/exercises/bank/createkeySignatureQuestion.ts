/*
 * Makes a question from each picked major or minor key, with its signature on the staff in both
 * types. Either the title names the key and the key is the answer, or the title tells only the
 * mode and the key has to be named.
 */
import { signsOf } from '../../shared/music'
import { accidentalTitle, newQuestion, onStaff, pick, type CreateQuestions } from './question'
import { isMajor, keyNameOf, MAJOR, MINOR } from '../../shared/tables/keys'

/** Signatures: their key is to be named, or they are to be found for a key. */
export const createkeySignatureQuestion: CreateQuestions = (type, count, { score } = {}) =>
  pick(count, [...MAJOR, ...MINOR]).map((key) => {
    const mode = isMajor(key) ? '大调' : '小调'
    const given = { tag1: groupOf(key), question: onStaff([], keyNameOf(key)) }
    if (type === 'keysigconstruction')
      return newQuestion(type, score, {
        ...given,
        title1: '选择下列调式名称对应的调号',
        title2: key + mode,
        title5: accidentalTitle(key, mode),
        questionAnswer: { content: key },
      })
    // The last character is the letter and what stands before it the accidental: "#f" gives "f"
    // and "#", "C" gives "C" and "".
    return newQuestion(type, score, {
      ...given,
      title1: '请辨认下列调式',
      title2: mode,
      questionAnswer: { content: { keyName: key.slice(-1), group: '', accidental: key.slice(0, -1) } },
    })
  })

function groupOf(key: string) {
  const signs = signsOf(key)
  // No signs is 0, which has to be caught first, or it would pass for flats below.
  if (!signs) return '无升降号'
  return signs > 0 ? '升号调' : '降号调'
}
