import { expect, it } from 'vitest'
import { ROUTES } from '../../routes'
import { kinds } from '../../shared/codes'
import { judgeQuestion } from '../../shared/judge'
import type { LessonItem, LessonStaff } from '../../shared/records'
import { createMusicalNotationQuestion } from '../../exercises/bank/createMusicalNotationQuestion'
import analysisLesson from '../../static/analysisLesson.json'
import type { Item } from '../../shared/parseNotes'
import { lessonCatalogue } from './catalogue'
import { disprove } from './testFacts'
import { readMusic } from './readMusic'

const files = import.meta.glob<{ tocList: LessonItem[] }>('../../static/json/Toc*.json', {
  eager: true,
  import: 'default',
})
const lessons = lessonCatalogue.flatMap(({ dList }, c) =>
  dList.map(({ title }, l) => {
    const name = `Toc${c + 1}-${l + 1}`
    return { name: `${name} ${title}`, slides: files[`../../static/json/${name}.json`]?.tocList ?? [] }
  }),
)
const stavesOf = ({ staff }: LessonItem) => [staff ?? []].flat()

it('has the 26 lessons, each with slides of its own', () => {
  expect(lessons).toHaveLength(26)
  for (const { name, slides } of lessons) {
    expect(slides.length, name).toBeGreaterThan(3)
    expect(new Set(slides.map(({ subId }) => subId)).size, name).toBe(slides.length)
  }
})

it('explains every type of question, on a slide that is there', () => {
  const isThere = ({ group, number, slide = 0 }: { group: number; number: number; slide?: number }) =>
    files[`../../static/json/Toc${group}-${number}.json`]?.tocList[slide]
  const explained = analysisLesson.filter(({ lesson }) => lesson.every(isThere))
  expect(explained.map(({ type }) => type).sort()).toEqual(Object.keys(kinds).sort())
})

it.each(lessons)('$name: what it says about notes is true', ({ slides }) => {
  const wrong = slides.flatMap(({ subId, facts = [] }) =>
    facts.flatMap((fact) => (disprove(fact) === undefined ? [] : [`${subId}: ${fact}, but it is ${disprove(fact)}`])),
  )
  expect(wrong).toEqual([])
})

it('tells a wrong claim', () => {
  const claims = ['C4 E4 = 小三', 'E4 G4 C5 = 大三和弦', 'C4 D4 E4 F4 G4 A4 bB4 C5 = 大调', 'D大调 = ♯F', '4. = 4 4']
  expect(claims.map(disprove)).toEqual(['大三', '大六和弦', 'steps 2212212', '♯F ♯C', '12/32'])
})

const terms = Promise.all(
  (['musicalNotation', 'musicalNotationM'] as const).map((type) => createMusicalNotationQuestion(type, 99)),
).then((both) => both.flat().map((question) => ({ question, term: question.title2.split(' 是什么')[0]! })))

it('teaches every term that is asked for, with a meaning that counts as right', async () => {
  const words = lessons.flatMap(({ slides }) => slides.flatMap((slide) => slide.words ?? []))
  const taught = new Map(words.map((word) => word.split(/ (?=[^ ]+$)/) as [string, string]))
  for (const { question, term } of await terms)
    expect(judgeQuestion({ ...question, answer: { content: taught.get(term) } }), term).toBe(true)
  expect(await terms).toHaveLength(words.length)
})

/** "solo（一个人奏）", "con brio 带着活力", "看到 D.C. 就回到开头再来一遍", "弦乐器用手指拨是 pizzicato" */
function explanationsOf(term: string, text: string): string[] {
  const name = term.replaceAll('.', '\\.')
  const forms = [
    `(?:^| |\\W)${name}（([^）]+)）`,
    `^(?:看到 )?${name} (?:就是|是|就)?([^ \\w]+)$`,
    `^([^ \\w]+)[是写] ${name}$`,
  ]
  const clauses = text.replace(/<[^>]*>/g, '').split(/[，。；：？]/)
  return clauses.flatMap((clause) => forms.flatMap((form) => new RegExp(form).exec(clause)?.[1] ?? []))
}

it('takes every explanation of a term that a lesson gives as an answer', async () => {
  const texts = lessons.flatMap(({ slides }) => slides.flatMap(({ topdetails = [] }) => topdetails))
  const given = (await terms).flatMap(({ question, term }) =>
    texts.flatMap((text) =>
      explanationsOf(term, text).map((content) => ({
        said: `${term} ${content}`,
        isRight: judgeQuestion({ ...question, answer: { content } }),
      })),
    ),
  )
  expect(given.filter(({ isRight }) => !isRight)).toEqual([])
  const some = [
    'solo 一个人奏',
    'D.C. 回到开头再来一遍',
    'con brio 带着活力',
    'pizzicato 弦乐器用手指拨',
    'fp 强后突弱',
  ]
  expect(given.map(({ said }) => said)).toEqual(expect.arrayContaining(some))
})

/** In beats of the time signature. */
function beatsOf(items: Item[], time: string) {
  const value = Number(time.split('/')[1])
  const bars = [0]
  let triplet = 0
  for (const item of items) {
    if (item === 'barLine') {
      bars.push(0)
      continue
    }
    const note = [item].flat()[0]!
    triplet = note.links ?? triplet
    const length = (value / parseInt(String(note.duration))) * (note.point ? 1.5 : 1) * (triplet > 0 ? 2 / 3 : 1)
    triplet--
    bars[bars.length - 1]! += length
  }
  return bars
}
/** A whole rest is silent for any bar. */
const isSilent = (staff: LessonStaff, bar: number) => staff.notes.split('|')[bar]!.trim() === 'r'

it.each(lessons)('$name: its music can be drawn, its bars are full', ({ slides }) => {
  for (const slide of slides)
    for (const staff of stavesOf(slide)) {
      const { items } = readMusic(staff.notes)
      for (const note of items.flat())
        if (note !== 'barLine')
          expect(`${note.tone}${note.pitch} ${note.duration}`, slide.subId).toMatch(/^[A-G][2-6] (1|2|4|8|16)r?$/)
      // a word for each note, a line for each line
      const isLine = (word: string) => word === '|'
      if (staff.under)
        expect(staff.under.split(' ').map(isLine), slide.subId).toEqual(staff.notes.split(' ').map(isLine))
      if (staff.time && !staff.open)
        beatsOf(items, staff.time).forEach((beats, bar) => {
          if (!isSilent(staff, bar)) expect(beats, `${slide.subId}, bar ${bar + 1}`).toBeCloseTo(parseInt(staff.time!))
        })
    }
})

it.each(lessons)('$name: its text is plain, its links lead somewhere, it ends with questions', ({ slides }) => {
  const texts = slides.flatMap(({ topdetails = [] }) => topdetails)
  for (const text of texts) {
    const tags = text.match(/<[^>]*>/g) ?? []
    expect(tags.filter((tag) => !/^<(\/?(a|b|details|summary)|br|a href="[^"]+")>$/.test(tag))).toEqual([])
    for (const [, path] of text.matchAll(/href="#([^?"]+)/g)) expect(ROUTES.map(([, route]) => route)).toContain(path)
  }
  expect(slides.at(-1)!.topdetails!.join('')).toContain('<details>')
})
