import { expect, it } from 'vitest'
import { ROUTES } from '../../routes'
import { judgeQuestion } from '../../shared/judge'
import type { LessonItem, LessonStaff } from '../../shared/records'
import { createMusicalNotationQuestion } from '../../exercises/bank/createMusicalNotationQuestion'
import type { Item } from '../../shared/parseNotes'
import { lessonCatalogue } from './catalogue'
import { disprove } from './disprove'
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

it('teaches every term that is asked for, with a meaning that counts as right', async () => {
  const words = lessons.flatMap(({ slides }) => slides.flatMap((slide) => slide.words ?? []))
  const taught = new Map(words.map((word) => word.split(/ (?=[^ ]+$)/) as [string, string]))
  const questions = await Promise.all(
    (['musicalNotation', 'musicalNotationM'] as const).map((type) => createMusicalNotationQuestion(type, 99)),
  )
  for (const question of questions.flat()) {
    const content = taught.get(question.title2.split(' 是什么')[0]!)
    expect(judgeQuestion({ ...question, answer: { content } }), question.title2).toBe(true)
  }
  expect(questions.flat()).toHaveLength(words.length)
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
