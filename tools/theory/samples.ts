import type { MockExam } from '../../src/webviews/musicTheory/exercises/bank/createMockExams'
import { questionsOf } from '../../src/webviews/musicTheory/exercises/bank/questionsOf'
import { melodyOf } from '../../src/webviews/musicTheory/shared/tables/melodies'
import type { StaffPicture } from '../../src/webviews/musicTheory/notation/drawing/drawStaff'
import { parseNotes } from '../../src/webviews/musicTheory/shared/parseNotes'
import { staffOf } from '../../src/webviews/musicTheory/notation/drawing/staffOf'
import type { TypeCode } from '../../src/webviews/musicTheory/shared/codes'
import type { Questioninfo, Staff } from '../../src/webviews/musicTheory/shared/records'
import mockExams from '../../src/webviews/musicTheory/static/mockExams.json'
import { add, picture, staff, type Picture } from './sheet'

type Part = MockExam['questionList'][number]
const part = (type: TypeCode, num: number, score: number): Part => ({ type, num, score })

/** The app has no exam of the highest level yet; its paper shows what it will ask. */
const HIGHEST = [
  part('tonalityAnalysis', 4, 3),
  part('recognitionbeat', 4, 2),
  part('chordIdentify', 5, 2),
  part('chordconstruction', 5, 2),
  part('scaleconstruction', 5, 3),
  part('SingalChordConstruction', 5, 3),
  part('keyinstepconstruction', 5, 2),
  part('musicalNotationM', 5, 2),
  part('listenchordIdentify', 3, 2),
  part('dictatetempo', 1, 4),
]

/** What a part asks for on paper, and how many questions stand side by side. */
const ASKED: Partial<Record<TypeCode, [title: string, columns: 1 | 2 | 3]>> = {
  pitchIdentify: ['写出下列音符的音名和音组', 3],
  noteconstruction: ['在五线谱上写出指定的音符', 3],
  intervaIdentify: ['写出下列音程的名称', 3],
  intervalconstruction: ['从给出的音向上写出音程', 3],
  keySignatureIdentify: ['写出调号对应的调名', 3],
  keysigconstruction: ['写出指定调的调号', 3],
  scaleIdentify: ['写出下列音阶的类型', 1],
  scaleconstruction: ['写出指定的音阶', 1],
  musicalNotation: ['写出音乐术语的中文意思', 2],
  musicalNotationM: ['写出音乐术语的中文意思', 2],
  drawbarline: ['根据拍号给旋律画上小节线', 1],
  listenintervaIdentify: ['听音程，写出名称', 3],
  listenchordIdentify: ['听和弦，写出名称', 3],
  dictatetempo: ['听写节奏', 1],
  chordIdentify: ['写出下列和弦的名称', 3],
  chordconstruction: ['从给出的音向上写出和弦', 3],
  keyinstepconstruction: ['写出调内音级', 3],
  SingalChordConstruction: ['写出调内和弦', 3],
  linkselect: ['写出等于下列音符时值的三连音', 3],
  tonalityAnalysis: ['写出旋律的调性', 1],
  recognitionbeat: ['写出旋律的拍号', 1],
}

/** The exams as they look on paper. */
export async function drawSamples(): Promise<Picture[]> {
  Math.random = sameEveryTime()
  const [lower, middle] = mockExams.dataArray.map(({ questionList }) => questionList as Part[])
  return [
    await drawSample('C', '初级', lower!),
    await drawSample('B', '中级', middle!),
    await drawSample('A', '高级', HIGHEST),
  ]
}

/** A paper doesn't change because it is drawn again. */
function sameEveryTime(state = 7) {
  return () => {
    state = (state * 48271) % 2147483647
    return state / 2147483647
  }
}

async function drawSample(letter: string, level: string, parts: Part[]): Promise<Picture> {
  const { host, file } = picture(`image/examTrain/sample${letter}Test.jpg`, 440)
  add(host, 'h1', `乐理考试样张 · ${level}`)
  add(host, 'p', '满分 100 分　　姓名 ____________')
  for (const [i, { type, num, score }] of parts.entries()) {
    const [asked, columns] = ASKED[type]!
    add(host, 'h2', `${'一二三四五六七八九十'[i] ?? '十一'}、${asked}（每题 ${score} 分，共 ${num * score} 分）`)
    const grid = add(host, 'div', '', ['one', 'two', 'three'][columns - 1])
    for (const [k, question] of (await questionsOf(type, num, { score })).entries())
      drawQuestion(add(grid, 'figure'), `${k + 1}.`, question, columns)
  }
  return { file, id: host.id }
}

const LENGTHS: Record<string, string> = { all: '1', two: '2', four: '4', eight: '8', sixteen: '16' }

/** "#f和小:Ⅰ46" as musicians write it. */
const written = (name: string) =>
  name
    .replace('#', '♯')
    .replace(/^b(?=[A-Ga-g])/, '♭')
    .replace(/46$/, '⁶₄')
    .replace(/6$/, '₆')

function drawQuestion(host: HTMLElement, number: string, question: Questioninfo, columns: number) {
  const { type, title2, title3 } = question
  const line = (text = '') => add(host, 'span', `${number} ${text} ________`)
  const music = (picture: StaffPicture) => staff(host, { ...picture, scale: 0.8, height: 84 })

  if (type.startsWith('musicalNotation')) line(title2.split(' 是')[0])
  else if (type.startsWith('listen')) line()
  else if (type === 'linkselect') {
    music({ items: parseNotes(`B4/${LENGTHS[title2]}`), layout: 'music', clef: '' })
    line()
  } else if (type === 'tonalityAnalysis' || type === 'recognitionbeat') {
    const { key, time, notes } = melodyOf(title3)
    const shown = type === 'tonalityAnalysis' ? time : undefined
    music({ items: parseNotes(notes), key, time: shown, layout: 'music', end: true })
    line()
  } else {
    const asked = question.question.initQuestion as Staff
    const isWritten = /construction|dictatetempo|drawbarline/i.test(type)
    if (isWritten) add(host, 'span', `${number} ${written(title2)}`)
    // signatures and rhythms are the pupil's to write
    if (type === 'keysigconstruction' || type === 'scaleconstruction') music({})
    else if (type === 'dictatetempo') music({ time: asked.TimeSignature, end: true })
    else if (type === 'drawbarline')
      music({ time: asked.TimeSignature, items: asked.toneList, layout: 'music', end: true })
    else music({ ...staffOf(type, asked), layout: columns === 1 ? 'music' : 'chord' })
    if (!isWritten) line(type === 'keySignatureIdentify' ? title2 : '')
  }
}
