import { vi } from 'vitest'
import type { TypeCode } from '../../shared/codes'
import { judgeQuestion } from '../../shared/judge'
import { intervalName, placeOf, type Spelled } from '../../shared/music'
import type { Answer, PaperQuery, Questioninfo } from '../../shared/records'
import { questionsOf } from './questionsOf'

// ten thousand take their time beside other tests
vi.setConfig({ testTimeout: 60_000 })

/** The different ones of so many questions, from papers of 15. */
export async function manyQuestions(
  type: TypeCode,
  query?: Partial<PaperQuery>,
  count = 10_000,
): Promise<Questioninfo[]> {
  const found = new Set<string>()
  for (let made = 0; made < count;) {
    const paper = await questionsOf(type, 15, { query: { type, ...query } })
    made += paper.length
    for (const question of paper) found.add(JSON.stringify(question))
  }
  // as they come back from the store
  return [...found].map((text) => JSON.parse(text))
}

/** So many questions ask the same things again and again. */
export function remembered<A extends string[], R>(work: (...given: A) => R) {
  const known = new Map<string, R>()
  return (...given: A): R => {
    const key = given.join('|')
    if (!known.has(key)) known.set(key, work(...given))
    return known.get(key)!
  }
}

/** What a pupil gets for an answer. */
export const isRight = (question: Questioninfo, content: unknown, keySignature?: string) =>
  judgeQuestion({ ...question, answer: { content, keySignature } satisfies Answer })

const octaveUp = (note: Spelled) => ({ ...note, pitch: Number(note.pitch) + 1 })
const QUALITIES: Record<string, string> = { 大三纯五: '大', 小三纯五: '小', 小三减五: '减', 大三增五: '增' }

/** "大四六": by the thirds that three notes make when they are put in order, not by the tables of the bank. */
export function chordName(notes: Spelled[]) {
  const fromRoot = (root: Spelled, note: Spelled) => (placeOf(note) - placeOf(root) + 7) % 7
  const place = notes.findIndex((root) => notes.every((note) => [0, 2, 4].includes(fromRoot(root, note))))
  const root = notes[place]!
  const intervals = notes
    .map((note) => (placeOf(note) < placeOf(root) ? octaveUp(note) : note))
    .sort((a, b) => placeOf(a) - placeOf(b))
    .slice(1)
    .map((note) => intervalName(root, note))
  return QUALITIES[intervals.join('')] + ['三', '四六', '六'][place]!
}
