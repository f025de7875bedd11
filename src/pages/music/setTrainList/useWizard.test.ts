/*
 * Drives the wizard for instrument, exam and level against a fake phone, from its opening position
 * to what it leaves in storage. Before every test a new store, a small catalogue and an empty
 * resource list are set up. Each test then opens the wizard, from a stored position if it needs
 * one, and calls its methods as the page would. Messages and routes collect in `done` and
 * downloaded file names in `fetched`, so that the order of events can be compared.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it } from 'vitest'
import type { ExamLevel, ExamType } from '@/data/catalogue'
import { files, storage, type TrainIndex } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { useAppStore } from '@/store'
import { useWizard } from './useWizard'

/**
 * Level 1 gives the score ids `Flute-sy-1-1-1`, `Flute-sy-1-1-2` and `Flute-sy-1-2`. The first
 * entry is a group, so its own id `Flute-sy-1-1` names no file to fetch.
 */
const level = (number: number, more: Partial<ExamLevel> = {}): ExamLevel => {
  const id = `Flute-sy-${number}`
  const scaleList = [
    { id: `${id}-1-1`, name: 'C大调音阶' },
    { id: `${id}-1-2`, name: 'G大调音阶' },
  ]
  const trainList = [
    { id: `${id}-1`, name: '音阶', scaleList },
    { id: `${id}-2`, name: '小步舞曲' },
  ]
  return { font: `${number}级`, trainList, ...more }
}
const types: ExamType[] = [
  {
    typeName: '综合考级',
    typeNameEng: 'sy',
    content: [
      {
        musicInstrumentName: '长笛',
        musicInstrument: 'Flute',
        level: [level(1), level(2, { version: 3, scoreVersion: 20201020 }), level(3, { noshowFlag: true })],
      },
    ],
  },
]
/**
 * Mirrors what the wizard stores: with -1 for the level, the exam is -1 and its name empty too, as
 * after choosing an instrument alone.
 */
const position = (levelIndex: number): TrainIndex => {
  const isChosen = levelIndex >= 0
  const [typeIndex, typeName] = isChosen ? [0, 'sy'] : [-1, '']
  return { typeIndex, typeName, instrumentName: 'Flute', instrumentNameCn: '长笛', levelIndex }
}

const done: string[] = []
const fetched: string[] = []
/**
 * The fake phone reads both of these at the moment of a call, so a test can change them halfway.
 */
let reply: 'confirm' | 'cancel' | 'dismissed'
let online: boolean

beforeEach(async () => {
  // Emptied in place, because the fake phone's callbacks and the tests share the same arrays.
  done.length = fetched.length = 0
  reply = 'confirm'
  online = true
  fakePhone({
    dialogs: {
      toast: (text) => done.push(text),
      modal: async ({ content }) => {
        done.push(content)
        return reply
      },
    },
    pages: { relaunch: async (route) => void done.push(route) },
    // Offline the target is left unwritten and the status is 0. A file that still reads 'old' has
    // therefore not been replaced.
    download: (url, target) => {
      fetched.push(url.slice(url.lastIndexOf('/') + 1))
      const store = async () => {
        if (online) await files.write(target, 'new')
        return { status: online ? 200 : 0 }
      }
      return { finished: store(), abort() {} }
    },
  })
  setActivePinia(createPinia())
  // Stands at index 0 and can't be chosen because of its flag '0'; the flute is at index 1.
  const closed = { disableFlag: '0', name: '二胡', engName: 'Erhu', info: {} }
  useAppStore().setMusicALLJSON([closed, { disableFlag: '1', name: '长笛', engName: 'Flute', info: types }])
  await files.write('_documents/musicJSON/version.json', '{"resourceList":{"packageVer":1,"resourceList":[]}}')
  // Recording a level does nothing without a list, so an empty one has to be there.
  storage.set('resourceList', { packageVer: 1, resourceList: [] })
})

async function open(query = {}, stored?: TrainIndex) {
  // Must come before `start`, which reads the stored position once.
  if (stored) storage.set('trainIndex', stored)
  const wizard = useWizard()
  await wizard.start(query)
  return wizard
}

describe('starts', () => {
  // Expected are the step, instrument, exam and level. Behind the instrument the exam is 0
  // although -1 is stored, since `start` returns before it takes over the exam.
  it.each([
    ['with nothing chosen', {}, undefined, [1, -1, 0, -1]],
    ['behind the instrument', {}, position(-1), [2, 1, 0, -1]],
    ['at the level', {}, position(1), [3, 1, 0, 1]],
    ['from the settings', { isSetInstrument: 'true' }, position(1), [1, -1, 0, -1]],
  ])('%s', async (_case, query, stored, expected) => {
    const { pageNum, instrumentIndex, typeIndex, levelIndex } = await open(query, stored)
    expect([pageNum, instrumentIndex, typeIndex, levelIndex].map(({ value }) => value)).toEqual(expected)
  })
})

// The closed instrument isn't taken, so the first `nextPage` only warns. The second one stores the
// flute and leaves.
it('stores an instrument alone, and leads back to the library that asked for it', async () => {
  const { chooseInstrument, nextPage } = await open({ tabMenu: '1' })
  chooseInstrument(0)
  await nextPage()
  chooseInstrument(1)
  await nextPage()
  expect(done).toEqual(['目前尚未开启，敬请期待', '请选择乐器', '/pages/music/train/train'])
  expect(storage.get('trainIndex')).toEqual(position(-1))
  expect(storage.get('TAB_TRAIN_ACTIVE_TAB_MENU')).toBe('1')
})

// Starts on step 3 with level 0. The hidden level 2 is refused, one step back clears the level,
// and two steps forward end in the warning. Two more steps back clear the exam as well.
it('forgets what was chosen on the steps that it goes back from', async () => {
  const { lastPage, nextPage, levelIndex, typeIndex, chooseLevel } = await open({}, position(0))
  await chooseLevel(2)
  lastPage()
  expect(levelIndex.value).toBe(-1)
  await nextPage()
  await nextPage()
  lastPage()
  lastPage()
  expect(typeIndex.value).toBe(-1)
  expect(done).toEqual(['敬请期待', '请选择级别'])
})

describe('the files of a level', () => {
  const version = () => storage.get('resourceList')?.resourceList.map(({ resName, resVer }) => [resName, resVer])
  // The version is text here, while `recordLevel` writes a number, so '2' in a result shows that
  // the entry wasn't touched.
  const old = (resVer: string) =>
    storage.set('resourceList', {
      packageVer: 1,
      resourceList: [{ downloadFlag: 0, resName: 'Flute-sy-2', resType: 'XML', resUrl: '', resVer }],
    })
  const score = '_documents/cloudMusicXML/Flute-sy-2-2.d'

  // One of the three scores is already here, which leaves two. No pictures are fetched, as level 1
  // has no `scoreVersion`.
  it('are fetched where they are missing, piece by piece and without the group', async () => {
    await files.write('_documents/cloudMusicXML/Flute-sy-1-1-1.d', 'old')
    const { chooseLevel, levelIndex, nextPage } = await open({}, position(-1))
    await chooseLevel(0)
    expect(fetched).toEqual(['Flute-sy-1-1-2.d', 'Flute-sy-1-2.d'])
    expect(levelIndex.value).toBe(0)
    // Nothing is missing any more, so this doesn't ask again and `done` keeps its single question.
    await chooseLevel(0)
    expect(done).toEqual(['需要下载当前乐谱资源'])
    // The wizard opened on step 2: the first call goes to step 3, the second records the level and
    // leaves.
    await nextPage()
    await nextPage()
    expect(storage.get('trainIndex')).toEqual(position(0))
    expect(version()).toEqual([['Flute-sy-1', 0]])
  })

  // Version 2 is here and the catalogue has 3, so just the files already on the phone are fetched:
  // one picture and one score, in the order of the pieces.
  it('are replaced when the level is newer', async () => {
    old('2')
    await files.write(score, 'old')
    await files.write('_doc/musicImg/Flute-sy-2-1-1.png', 'old')
    const { chooseLevel, nextPage } = await open({}, position(0))
    await chooseLevel(1)
    expect(fetched).toEqual(['Flute-sy-2-1-1.png', 'Flute-sy-2-2.d'])
    expect(await files.readText(score)).toBe('new')
    await nextPage()
    expect(version()).toEqual([['Flute-sy-2', 3]])
  })

  // Refusing level 1 leaves both the index and the remembered download at level 0, so that one is
  // recorded.
  it('count for the chosen level, not for one that the user refused after it', async () => {
    const { chooseLevel, nextPage } = await open({}, position(-1))
    await chooseLevel(0)
    reply = 'cancel'
    await chooseLevel(1)
    await nextPage()
    await nextPage()
    expect(storage.get('trainIndex')).toEqual(position(0))
    expect(version()).toEqual([['Flute-sy-1', 0]])
  })

  // The columns are the reply, whether there is a network, and the level index afterwards. Without
  // a network the level still becomes chosen, because the user agreed to the download.
  it.each([
    ['refuses', 'cancel', true, 0],
    ['dismisses the question', 'dismissed', true, 0],
    ['has no network', 'confirm', false, 1],
  ] as const)('stay when the user %s', async (_case, answer, isOnline, chosen) => {
    old('2')
    await files.write(score, 'old')
    reply = answer
    online = isOnline
    const { chooseLevel, levelIndex, showDownLoadView, nextPage } = await open({}, position(0))
    await chooseLevel(1)
    expect(await files.readText(score)).toBe('old')
    expect(levelIndex.value).toBe(chosen)
    // with the way to try again
    expect(showDownLoadView.value).toBe(!isOnline)
    await nextPage()
    // Offline, the outdated files are still to be replaced, so `record` leaves the version alone;
    // otherwise the old files would count as version 3.
    expect(version()).toContainEqual(['Flute-sy-2', '2'])
  })
})

it('lists the built-in instruments while no catalogue is loaded', async () => {
  useAppStore().musicALLJSON = []
  const { catalogue } = await open()
  expect(catalogue.value.map(({ name }) => name)).toEqual(['长号', '小提琴'])
})
