// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { nextTick, ref, type Component } from 'vue'
import { newQuestion, onStaff } from '../../exercises/bank/question'
import { manyQuestions } from '../../exercises/bank/testQuestions'
import { isAnswered, judgeQuestion } from '../../shared/judge'
import { linesAt } from './geometry'
import { nameOf, parseNoteName } from '../../shared/music'
import type { TypeCode } from '../../shared/codes'
import type { Answer, Questioninfo, ToneNote } from '../../shared/records'
import ChordConstruction from './ChordConstruction.vue'
import { headOf, middleOf } from './heads'
import IntervalConstruction from './IntervalConstruction.vue'
import NoteConstruction from './NoteConstruction.vue'
import ScaleConstruction from './ScaleConstruction.vue'
import WritingStave from './WritingStave.vue'

const WIDGETS: Partial<Record<TypeCode, Component>> = {
  noteconstruction: NoteConstruction,
  intervalconstruction: IntervalConstruction,
  chordconstruction: ChordConstruction,
  SingalChordConstruction: ChordConstruction,
  scaleconstruction: ScaleConstruction,
}
/**
 * Names are split at blanks: "C4 bE4 G4" gives three notes, each with the duration 1.
 */
const notes = (names: string) => names.split(' ').map((name) => ({ ...parseNoteName(name), duration: '1' }))
/**
 * One character stands for one key, so that a test can write its presses as a string. The sharp is
 * missing here since it has two labels, which write knows.
 */
const KEYS: Record<string, string> = { '+': '升高', '-': '降低', i: '插入音符', x: '删除音符', b: '♭', n: '♮' }

/** A question as it comes back from the store. */
const ask = (type: TypeCode, given = '', questionAnswer: Answer = { content: [] }): Questioninfo =>
  JSON.parse(
    JSON.stringify(
      newQuestion(type, 1, {
        title1: '',
        tag1: '',
        question: onStaff(given ? notes(given).map((note) => ({ ...note, duration: '' })) : []),
        questionAnswer,
      }),
    ),
  )

/** Presses keys one after the other, and tells what is in the question then. */
async function write(question: Questioninfo, keys: string) {
  // The handler puts each new answer into the question, as a parent with v-model would. So the
  // question holds what was written and can be mounted again.
  const widget = mount(WIDGETS[question.type]!, {
    props: {
      questioninfo: question,
      answer: question.answer,
      'onUpdate:answer': (answer: Answer) => (question.answer = answer),
    },
  })
  for (const key of keys) {
    const labels = key === '#' ? ['#', '♯'] : [KEYS[key]]
    // A label for screen readers counts before the text. If no button matches, the click on
    // undefined throws, so a missing key fails the test.
    const button = widget.findAll('button').find((one) => labels.includes(one.attributes('aria-label') ?? one.text()))
    await button!.trigger('click')
  }
  // Object.values reads an array and a plain object alike; without notes the result is an empty
  // string.
  return Object.values(question.answer.content as ToneNote[])
    .map(nameOf)
    .join(' ')
}

// An unwritten note stands at B4. From there "+##" goes up to C5, sets the sharp and takes it
// back. Twelve steps up end at E6 after ten, twelve down at F3. In "iii+i+" three B4 join the
// given E4; the last is raised to C5, the fourth insertion does nothing, and the next step takes
// the same note to D5.
it.each<[what: string, TypeCode, given: string, keys: string, written: string]>([
  ['a sharp, taken back', 'noteconstruction', '', '+##', 'C5'],
  ['no higher than E6', 'noteconstruction', '', '+'.repeat(12) + 'b', 'bE6'],
  ['no lower than F3', 'noteconstruction', '', '-'.repeat(12), 'F3'],
  ['a second above the given note', 'intervalconstruction', '#C4', '+', '#C4 D4'],
  ['no lower than the given note', 'intervalconstruction', 'C4', '-'.repeat(9) + '#', 'C4 #C4'],
  ['a chord, lowest first', 'chordconstruction', 'E4', 'i+bi--', 'E4 G4 bC5'],
  ['no more than four notes', 'chordconstruction', 'E4', 'iii+i+', 'E4 B4 B4 D5'],
  ['the note before the deleted one is in hand', 'SingalChordConstruction', '', 'i-ix-x', 'G4'],
  ['the first of eight notes', 'scaleconstruction', '', '-n', 'nA4 B4 B4 B4 B4 B4 B4 B4'],
])('writes %s', async (_what, type, given, keys, written) => {
  const question = ask(type, given)
  expect(await write(question, keys)).toBe(written)
  // and finds it again
  expect(await write(JSON.parse(JSON.stringify(question)), '')).toBe(written)
})

// The rows with keys press them where there is nothing to move: "-#" meets only the given root,
// and in "ixx-" the inserted note is gone after the first deletion, so the rest must not touch the
// root.
it.each<[what: string, TypeCode, given: string, keys: string]>([
  ['a note', 'noteconstruction', '', ''],
  ['an interval', 'intervalconstruction', 'C4', ''],
  ['a chord', 'chordconstruction', 'E4', ''],
  ['a chord whose root nobody can move', 'chordconstruction', 'E4', '-#'],
  ['a chord with its only note taken back', 'chordconstruction', 'E4', 'ixx-'],
  ['a chord of a key', 'SingalChordConstruction', '', ''],
  ['a scale', 'scaleconstruction', '', ''],
])('%s that nobody has written is no answer', async (_what, type, given, keys) => {
  const question = ask(type, given)
  expect(await write(question, keys)).toBe('')
  expect(isAnswered(question)).toBe(false)
})

it('goes on with the note that was written last, even beside its equal', async () => {
  const question = ask('intervalconstruction', 'E4')
  // Three steps down stop at the given E4, so the answer is two equal notes. The new widget has to
  // take the second one in hand: up to F4, then the sharp.
  await write(question, '---')
  expect(await write(question, '+#')).toBe('E4 #F4')
})

it('the first touch of a column writes its note, however close to the head; the next one takes it in hand', async () => {
  const answer = ref<Answer>({ content: {} })
  const props = { questioninfo: ask('scaleconstruction'), answer: answer.value }
  const widget = mount(ScaleConstruction, {
    props: { ...props, 'onUpdate:answer': (now: Answer) => (answer.value = now) },
  })
  const stave = widget.getComponent(WritingStave)
  // The test tells the width itself, as there is no layout here to measure. The scale that tap
  // needs is there only after the next tick.
  stave.vm.$emit('update:width', 350)
  await nextTick()
  // Steps count downwards from the middle line in halves of a line space, so 1 is A4 and -1 is C5.
  const tap = (column: number, step: number) => {
    const scale = stave.props('scale')!
    const x = middleOf(stave.props('marks')[column]!, scale)
    stave.vm.$emit('tap', { x, y: step * linesAt(scale).half, step })
  }
  tap(2, 1)
  tap(4, -1)
  // Column 2 has its note by now, so this touch only picks it: it stays A4 and doesn't become G4.
  tap(2, 2)
  const written = (answer.value.content as ToneNote[]).map(nameOf).join(' ')
  expect(written).toBe('B4 B4 A4 B4 C5 B4 B4 B4')
})

it('what it hands in is judged', async () => {
  const question = ask('chordconstruction', 'C4', { content: notes('C4 bE4 G4') })
  // The first insertion goes down two steps from B4 to G4, the second four steps to E4 and gets
  // its flat: with the given C4 that is the expected chord.
  await write(question, 'i--i----b')
  expect(judgeQuestion(question)).toBe(true)
  // One more press of the flat changes an accidental, so the verdict has to turn.
  await write(question, 'b')
  expect(judgeQuestion(question)).toBe(false)
})

// The limits are steps from the middle line, with the higher notes negative: -10 is E6 and 10 is
// F3, the ends that the keys reach above.
it.each<[TypeCode, highest: number, lowest: number]>([
  ['noteconstruction', -10, 10],
  ['keyinstepconstruction', -10, 10],
  ['intervalconstruction', -10, 10],
  ['scaleconstruction', -10, 10],
  ['chordconstruction', -11, 12],
  ['SingalChordConstruction', -11, 12],
])('every answer of %s is within reach', async (type, highest, lowest) => {
  // Collects the questions whose right answer couldn't be written: a note outside the limits, or
  // an accidental of more than one sign. The notes stand either in the content itself or in the
  // toneList of its first entry.
  const beyond = (await manyQuestions(type)).filter(({ questionAnswer }) => {
    const [first] = questionAnswer.content as [ToneNote | { toneList: ToneNote[] }]
    const notes = 'toneList' in first ? first.toneList : (questionAnswer.content as ToneNote[])
    return notes.some((note) => headOf(note).step < highest || headOf(note).step > lowest || note.sharp.length > 1)
  })
  // One example is enough: a failure then shows a single question instead of a long list.
  expect(beyond.slice(0, 1)).toEqual([])
})
