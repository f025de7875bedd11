import { expect, it, vi } from 'vitest'
import { ownStore } from '@/phone'
import { fakePhone } from '@/phone/fake'
import type { HistoryEntry, PaperInfo } from './records'

const paper = (title2: string) => ({ title2, questionList: [] }) as unknown as PaperInfo
const entry = (title2: string) => ({ question: paper(title2), title2 }) as HistoryEntry

/** The store as it is after a reload. */
async function reload() {
  vi.resetModules()
  const phone = await import('@/phone/fake')
  phone.fakePhone({ ownStore: () => kept })
  return (await import('./store')).tran
}
let kept: ReturnType<typeof ownStore>

it('finds the paper in work again, and gives up the oldest history when the store is full', async () => {
  const texts = new Map<string, string>()
  const room = 300
  kept = {
    get: (key) => texts.get(key) || null,
    set(key, text) {
      const used = [...texts].reduce((sum, [name, { length }]) => sum + (name === key ? 0 : length), text.length)
      if (used <= room) texts.set(key, text)
      return used <= room
    },
    remove: (key) => void texts.delete(key),
  }
  let tran = await reload()
  expect([tran.questions, tran.questionIndex, tran.questionState]).toEqual([undefined, 1, 0])
  for (const title of ['first', 'second', 'third']) tran.addPaperStorage(entry(title))
  tran.getQuestionList(paper('in work '.repeat(20)))
  tran.setQuestionIndex(7)
  tran.setQuestionState(1)

  tran = await reload()
  expect([tran.questions!.title2, tran.questionIndex, tran.questionState]).toEqual(['in work '.repeat(20), 7, 1])
  expect(tran.paperList.map(({ title2 }) => title2)).toEqual(['third'])

  tran.clearQuestionStorage()
  tran.clearQuestionStorageIndex()
  tran.clearQuestionStorageState()
  tran = await reload()
  expect([tran.questions, tran.questionIndex, tran.questionState]).toEqual([undefined, 1, 0])
  fakePhone()
})
