/*
 * Makes rhythm questions for listening. Plain dictation comes from ready questions; the other
 * types build new lines for each question, from the settings in the query or else from `PLAIN`,
 * and put one of them on the staff.
 */
import type { RhythmInfo } from '../../shared/records'
import { ALL_RHYTHMS } from '../listening/rhythms'
import { newQuestion, type CreateQuestions } from './question'
import { readyQuestions } from './readyQuestions'
import { rhythmLines } from './rhythmLine'

const PLAIN: RhythmInfo = { title: '基本节奏型', typeList: ['tempo'], linecount: 1, up: 2, down: 4, index: ALL_RHYTHMS }

/** Rhythms that are heard: to be written down, or to be found among four lines. */
export const createdictateTempoQuestion: CreateQuestions = (type, count, { score, query } = {}) => {
  if (type === 'dictatetempo') return readyQuestions(type, count, score)

  const { title = '', typeList, linecount, down } = query?.typeInfo ?? PLAIN
  const isChoice = type === 'listendictatetempochoice'
  return Array.from({ length: count }, () => {
    const lines = rhythmLines(isChoice ? 4 : 1, typeList, linecount)
    // With four lines this is 0 to 3, with a single line it can only be 0.
    const played = Math.floor(lines.length * Math.random())
    const staff = { TimeSignature: `2/${down}`, Clef: 'treble', toneList: lines[played]! }
    // With choices the answer is the index of the played line within `questionList`, so that list
    // must keep its order; otherwise the answer is the line itself.
    return newQuestion(type, score, {
      title1: title,
      tag1: type,
      typeList,
      lineCount: linecount,
      question: { initQuestion: isChoice ? { ...staff, questionList: lines } : staff },
      questionAnswer: { content: isChoice ? played : lines[0] },
    })
  })
}
