/*
 * Draws thousands of questions of each type and names their notes a second time through interval
 * arithmetic, apart from the answer stored in the question. Each of the first three tests gathers
 * the questions on which the judge and that naming disagree, and expects none. Only the first of
 * them is compared, so a failure prints one question and not thousands. The last test looks at a
 * single paper instead: how it is spread and that nothing in it repeats.
 */
import { expect, it } from 'vitest'
import type { TypeCode } from '../../shared/codes'
import { intervalName, signature, signsOf, type Spelled } from '../../shared/music'
import type { Questioninfo, Sides, Staff, ToneNote } from '../../shared/records'
import { KEYS } from '../../notation/choice/keys'
import { chordName, isRight, manyQuestions } from './testQuestions'
import { questionsOf } from './questionsOf'

/**
 * True for double accidentals and for E#, B#, Cb and Fb. The sign stands before the letter in the
 * tested text, so Cb is read as "bC".
 */
const isOdd = ({ tone, sharp }: Spelled) => !['', '#', 'b'].includes(sharp) || /#E|#B|bC|bF/.test(sharp + tone)
const intervalOf = ([low, high]: ToneNote[]) => intervalName(low!, high!)

/** By its third, sixth and seventh. */
const SCALES: Record<string, string> = {
  大三大六大七: '大调',
  小三小六小七: '自然小调',
  小三小六大七: '和声小调',
  小三大六大七: '旋律小调',
}
/**
 * The notes at places 2, 5 and 6, counted from 0, are measured from the first. A C E F #G on A
 * gives 小三, 小六 and 大七, so 和声小调. A combination outside the table gives undefined, which no joined
 * list of names can equal.
 */
function scaleName(notes: ToneNote[], key = 'C') {
  const signs = signature(signsOf(key))
  // An empty sign leaves the note to the signature, while a natural overrides it and so has to be
  // tested first.
  const read = notes.map((note) => ({ ...note, sharp: note.sharp === 'n' ? '' : note.sharp || signs[note.tone] || '' }))
  return SCALES[[2, 5, 6].map((place) => intervalName(read[0]!, read[place]!)).join('')]
}

// The second entry says whose answer keys are tried: the listening types borrow those of the types
// that are read.
it.each<[TypeCode, shown: TypeCode, nameOf: (notes: ToneNote[], key?: string) => string | undefined]>([
  ['intervaIdentify', 'intervaIdentify', intervalOf],
  ['chordIdentify', 'chordIdentify', chordName],
  ['scaleIdentify', 'scaleIdentify', scaleName],
  ['listenintervaIdentify', 'intervaIdentify', intervalOf],
  ['listenchordIdentify', 'chordIdentify', chordName],
])('%s: of all names only the right one is taken', async (type, keysOf, nameOf) => {
  const names = KEYS[keysOf]![0]!.keys.map(({ value }) => value)
  const wrong = (await manyQuestions(type)).filter((question) => {
    const { toneList, keySignature } = question.question.initQuestion as Staff
    const right = names.filter((name) => isRight(question, name))
    // No right name joins to an empty string and two join with a comma, so either case differs
    // from the expected name.
    return right.join() !== nameOf(toneList, keySignature) || (type !== 'scaleIdentify' && toneList.some(isOdd))
  })
  expect(wrong.slice(0, 1)).toEqual([])
})

it('a signature has one key in each mode', async () => {
  const [letters, accidentals] = KEYS.keySignatureIdentify!.map(({ keys }) => keys.map(({ value }) => value))
  const wrong = (await manyQuestions('keySignatureIdentify')).filter((question) => {
    const { keySignature } = question.question.initQuestion as Staff
    // Each letter is tried bare and with each accidental, in the shape that the answer keys
    // produce.
    const right = letters!
      .flatMap((keyName) => ['', ...accidentals!].map((accidental) => ({ keyName, group: '', accidental })))
      .filter((name) => isRight(question, name))
    // The default only keeps the destructuring from failing when nothing was right; the length
    // check then reports the question.
    const [{ accidental, keyName } = { accidental: '', keyName: '' }] = right
    const isMajor = keyName === keyName.toUpperCase()
    return (
      right.length !== 1 ||
      signsOf(accidental + keyName) !== signsOf(keySignature!) ||
      question.title2 !== (isMajor ? '大调' : '小调')
    )
  })
  expect(wrong.slice(0, 1)).toEqual([])
})

// Without a fourth quality to compare with, the other side may be anything except what was asked.
it.each<[TypeCode, asked: string | string[], other: string | undefined, nameOf: (notes: ToneNote[]) => string]>([
  ['compareintervaIdentify', '大三', '小三', intervalOf],
  ['compareintervaIdentify', ['增四', '减五'], undefined, intervalOf],
  ['comparechordIdentify', ['增三', '增六', '增四六'], '减四六', chordName],
  ['comparechordIdentify', '大六', undefined, chordName],
])('%s: %s is on the right side only', async (type, tag1, tag2, nameOf) => {
  const questions = await manyQuestions(type, { cnName: { tag1, tag2 } }, 5_000)
  const sideOf = ({ question }: Questioninfo) => (question.initQuestion as Sides).toneList[0]
  const wrong = questions.filter((question) => {
    const right = (['A', 'B'] as const).filter((side) => isRight(question, side))
    const [side] = right
    const other = nameOf(sideOf(question)[side === 'A' ? 'B' : 'A'])
    return (
      right.length !== 1 ||
      nameOf(sideOf(question)[side!]) !== question.tag1 ||
      ![tag1].flat().includes(question.tag1) ||
      other !== question.question.compareType ||
      (tag2 ? other !== tag2 : [tag1].flat().includes(other))
    )
  })
  expect(wrong.slice(0, 1)).toEqual([])
  // The share is taken of the different questions found, and has to lie within 0.05 of one half.
  const onA = questions.filter(({ questionAnswer }) => questionAnswer.content === 'A').length / questions.length
  expect(onA).toBeCloseTo(0.5, 1)
})

it('spreads a paper over all kinds, and asks nothing twice', async () => {
  const paper = await questionsOf('intervaIdentify', 15)
  expect(new Set(paper.map((question) => JSON.stringify(question))).size).toBe(15)
  // Fifteen over five kinds would be three each; two are enough here.
  for (const kind of [/[一四五八]$/, /二$/, /三$/, /六$/, /七$/]) {
    const count = paper.filter(({ tag1 }) => kind.test(tag1)).length
    expect(count, `${kind}`).toBeGreaterThanOrEqual(2)
  }
})
