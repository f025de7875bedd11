import { expect, it, vi } from 'vitest'
import { ownStore, type UserInfo } from '@/phone'
import { fakePhone } from '@/phone/fake'
import type { HistoryEntry, PaperInfo, TypeTotals } from './records'

const paper = (title2: string) => ({ title2, questionList: [] }) as unknown as PaperInfo
const entry = (title2: string) => ({ question: paper(title2), title2 }) as HistoryEntry

/** Whoever is signed in to the messenger has an account here. */
const request = async () => ({
  status: 200,
  data: { userInfo: { openid: 'o', unionid: 'u' }, results: [{ objectId: 'a' }] },
})

/** The store as it is in a tab that was just opened. */
async function openTab(learner?: string) {
  vi.resetModules()
  const phone = await import('@/phone/fake')
  phone.fakePhone({ ownStore: () => kept, request })
  const { storage } = await import('@/phone')
  if (learner) storage.set('TOLV_USER_INFO', { objectId: learner } as UserInfo)
  return import('./store')
}
const reload = async () => (await openTab()).tran
let kept: ReturnType<typeof ownStore>
function keepIn(room: number) {
  const texts = new Map<string, string>()
  kept = {
    get: (key) => texts.get(key) || null,
    set(key, text) {
      const used = [...texts].reduce((sum, [name, { length }]) => sum + (name === key ? 0 : length), text.length)
      if (used <= room) texts.set(key, text)
      return used <= room
    },
    remove: (key) => void texts.delete(key),
  }
}

it('finds the paper in work again, and gives up the oldest history when the store is full', async () => {
  keepIn(300)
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
  tran = await reload()
  expect([tran.questions, tran.questionIndex, tran.questionState]).toEqual([undefined, 1, 0])
  fakePhone()
})

it('remembers who is there though the history fills the device', async () => {
  keepIn(JSON.stringify([entry('old')]).length)
  const { tran, userId } = await openTab()
  const { getUserInfoFromCookie, loadUserInfo, user } = await import('../shell/user/user')
  tran.addPaperStorage(entry('old'))
  await getUserInfoFromCookie()
  loadUserInfo()
  expect(user.info.objectId).toBe('a')

  userId.set('')
  tran.addPaperStorage(entry(''))
  userId.set('pupil')
  expect(userId.get()).toBe('pupil')
  fakePhone()
})

it('two tabs keep what the other one has written', async () => {
  keepIn(9999)
  const [one, two] = [await openTab(), await openTab()]
  const totals = (type: string) => ({ type, tag: [] }) as unknown as TypeTotals
  one.tran.getQuestionList(paper('begun first'))
  two.tran.getQuestionList(paper('begun later'))
  two.tran.setQuestionIndex(7)
  two.tran.setQuestionState(1)
  for (const [tab, name] of [
    [one, 'first'],
    [two, 'second'],
  ] as const) {
    tab.tran.addPaperStorage(entry(name))
    tab.theory.changeTotalData((all) => all.push(totals(name)))
  }
  one.tran.clearQuestionStorage()

  const { tran, theory } = await openTab()
  expect(tran.paperList.map(({ title2 }) => title2)).toEqual(['first', 'second'])
  expect(theory.totalData.map(({ type }) => type)).toEqual(['first', 'second'])
  for (const { questions, questionIndex, questionState } of [tran, one.tran])
    expect([questions?.title2, questionIndex, questionState]).toEqual(['begun later', 7, 1])
  fakePhone()
})

it('leaves the work of brothers and sisters on one phone alone', async () => {
  keepIn(9999)
  const offered = async (learner: string) => {
    const { tran } = await openTab(learner)
    return tran.questionState && tran.questions!.title2
  }
  const sister = await openTab('sister')
  sister.tran.getQuestionList(paper('hers'))
  sister.tran.setQuestionState(1)
  sister.tran.addPaperStorage(entry('her old one'))
  sister.theory.changeTotalData((all) => all.push({ type: 'linkselect', tag: [] }))

  const brother = await openTab('brother')
  expect([brother.tran.questions, brother.tran.questionState]).toEqual([undefined, 0])
  expect([brother.tran.paperList, brother.theory.totalData]).toEqual([[], []])
  brother.tran.addPaperStorage(entry('his old one'))
  brother.tran.getQuestionList(paper('his'))
  brother.tran.setQuestionState(1)
  expect([await offered('sister'), await offered('brother')]).toEqual(['hers', 'his'])
  brother.tran.clearQuestionStorage()
  expect([await offered('sister'), await offered('brother')]).toEqual(['hers', 0])
  expect((await openTab('sister')).tran.paperList).toMatchObject([{ title2: 'her old one' }])
  fakePhone()
})

it('offers what an older version left to everybody, until somebody goes on with it', async () => {
  keepIn(9999)
  const older = await openTab()
  older.tran.getQuestionList(paper('left'))
  older.tran.setQuestionState(1)

  const brother = await openTab('brother')
  expect(brother.tran.questionState).toBe(1)
  brother.tran.clearQuestionStorage()
  expect((await openTab('brother')).tran.questionState).toBe(0)

  const { tran } = await openTab('sister')
  expect(tran.questions!.title2).toBe('left')
  tran.getQuestionList(tran.questions!)
  expect((await openTab('sister')).tran).toMatchObject({ questionState: 1, questions: { title2: 'left' } })
  expect((await openTab('cousin')).tran.questionState).toBe(0)
  fakePhone()
})
