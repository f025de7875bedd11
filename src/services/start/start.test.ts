import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { builtInMusicJSON, examTypes, musicTotal } from '@/data/catalogue'
import { device, files, storage, type ResourceItem, type UserInfo } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { initDatabase, insertUserInfo } from '@/practice'
import { useAppStore } from '@/store'
import { restoreUser } from './restoreUser'
import { readyJSONData, type Splash } from './start'

const { version } = builtInMusicJSON
const item = (resName: string, resVer: string, resType: ResourceItem['resType'] = 'json'): ResourceItem => ({
  resName,
  resVer,
  resType,
  downloadFlag: '1',
  resUrl: { json: 'musicJSON/', zip: 'musicHP/', tone: 'tone/', XML: '' }[resType],
})

/** The score store: its version file, and the files that it has. */
let store: { version?: object; files: Record<string, unknown>; hangs?: boolean }
const asked: string[] = []
const splash = { showBanners: vi.fn<Splash['showBanners']>(), offerUpdate: vi.fn<Splash['offerUpdate']>() }

const publish = (packageVer: string, ...resourceList: ResourceItem[]) => {
  store.version = { ...version, resourceList: { packageVer, resourceList } }
}
const start = async () => {
  asked.length = 0
  setActivePinia(createPinia())
  await readyJSONData(splash)
}
const shown = () => splash.showBanners.mock.lastCall![0]

beforeEach(async () => {
  vi.clearAllMocks()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  store = { files: {} }
  fakePhone({
    request: async ({ url }) => {
      const name = /([^/]+)\?ver=\d{6}$/.exec(url)?.[1]
      if (!store.version || !name) throw new Error('offline')
      if (name === 'version.json') return { status: 200, data: store.version }
      asked.push(name)
      if (store.hangs) {
        setImmediate(() => vi.advanceTimersByTime(10_000))
        return new Promise<never>(() => {})
      }
      return name in store.files ? { status: 200, data: store.files[name] } : { status: 404, data: '' }
    },
  })
  await initDatabase()
})

describe('the first start without network', () => {
  it('installs what the app brings along', async () => {
    await start()
    const { musicALLJSON } = useAppStore()
    expect(musicALLJSON).toHaveLength(musicTotal.length)
    expect(musicALLJSON[0]).toMatchObject({ engName: 'Violin', info: examTypes.Violin })
    expect(storage.get('musicALLJSON')).toEqual({ arry: musicALLJSON })
    expect(storage.get('isLaunchFirstTime')).toBe('true')
    expect(storage.get('resourceList')).toMatchObject({
      packageVer: '146',
      resourceList: { length: musicTotal.length },
    })
    expect(shown()).toMatchObject({ timeout: 6000, showEnter: false })
    expect(shown().banners.map(({ type }) => type)).toEqual(['cloudClass', 'yueli'])
  })

  it('asks for the news at once, and shows a newcomer the start picture before SQLite has loaded', async () => {
    const log: string[] = []
    const loading = () => new Promise<never>(() => {})
    fakePhone({
      database: { wasUsed: async () => false, isOpen: loading, open: loading, execute: loading, select: loading },
      request: async ({ url }) => {
        log.push(url.includes('version.json') ? 'asked' : url)
        return { status: 200, data: version }
      },
    })
    const { write } = files
    vi.spyOn(files, 'write').mockImplementation((...file) => {
      log.push('written')
      return write(...file)
    })
    await start()
    expect(log.slice(0, 2)).toEqual(['asked', 'written'])
    expect(shown()).toMatchObject({ showEnter: false })
  })

  it('leaves the next start nothing to write but the version file', async () => {
    await start()
    publish('146', item('Violin.json', '99'))
    const write = vi.spyOn(files, 'write')
    const set = vi.spyOn(storage, 'set')
    await start()
    expect(write.mock.calls.map(([path]) => path)).toEqual(['_documents/musicJSON/version.json'])
    // the catalogue has 180 KB
    expect(set.mock.calls.filter(([, value]) => JSON.stringify(value).length > 10_000)).toEqual([])
    expect(asked).toEqual([])
  })
})

describe('a newer package', () => {
  beforeEach(start)
  const catalogue = (name: string) => useAppStore().musicALLJSON.find(({ engName }) => engName === name)!.info

  it('is taken file by file; what failed is tried again at the next start, alone', async () => {
    publish('147', item('Violin.json', '2'), item('Cello.json', '2'), item('Viola.json', '2'), item('Horn.json', '1'))
    store.files = { 'Violin.json': [{ typeName: 'new' }], 'Cello.json': { code: 502 }, 'Viola.json': [] }
    await start()
    expect(asked).toEqual(['Violin.json', 'Cello.json', 'Viola.json'])
    expect(storage.get('resourceList')!.packageVer).toBe('146')
    expect([catalogue('Violin'), catalogue('Cello')]).toEqual([[{ typeName: 'new' }], examTypes.Cello])

    store.files['Cello.json'] = []
    await start()
    expect(asked).toEqual(['Cello.json'])
    expect(storage.get('resourceList')).toMatchObject({
      packageVer: '147',
      resourceList: { length: musicTotal.length },
    })
    await start()
    expect(asked).toEqual([])
  })

  it('keeps nobody waiting on a line that hangs: the next start fetches them', async () => {
    publish('147', item('Violin.json', '2'), item('Cello.json', '2'), item('Viola.json', '2'))
    store.files = { 'Violin.json': [], 'Cello.json': [], 'Viola.json': [] }
    store.hangs = true
    vi.useFakeTimers({ toFake: ['setTimeout', 'Date'] })
    await start()
    vi.useRealTimers()
    expect(asked).toEqual(['Violin.json'])
    expect(catalogue('Violin')).toEqual(examTypes.Violin)

    store.hangs = false
    await start()
    expect(asked).toEqual(['Violin.json', 'Cello.json', 'Viola.json'])
    expect(storage.get('resourceList')!.packageVer).toBe('147')
  })

  it('brings new files only where the package says so, and tells names apart that end alike', async () => {
    const installed = storage.get('resourceList')!
    storage.set('resourceList', {
      ...installed,
      resourceList: [{ ...item('TenorSaxophone.tone', '1', 'tone'), resUrl: 'tone/TenorSaxophone.tone' }],
    })
    for (const name of ['Saxophone', 'TenorSaxophone']) await files.write(`_documents/tone/${name}.tone`, '')
    publish('147', item('Saxophone.tone', '3', 'tone'), { ...item('Piano.json', '9'), downloadFlag: '0' })
    await start()
    expect((await files.list('_documents/tone')).map(({ name }) => name)).toEqual(['TenorSaxophone.tone'])
    expect(storage.get('resourceList')!.resourceList.map(({ resName }) => resName)).toEqual([
      'TenorSaxophone.tone',
      'Saxophone.tone',
    ])
    expect(asked).toEqual([])
  })

  it('keeps the scores of the level being practised when that level is newer, until they are renewed', async () => {
    const scores = ['Violin-sy-2-1-1', 'Violin-sy-3-1-1']
    for (const id of scores) {
      await files.write(`_documents/cloudMusicXML/${id}.d`, 'old')
      await files.write(`_doc/musicImg/${id}.png`, 'old')
    }
    const chosen = { instrumentName: 'Violin', instrumentNameCn: '小提琴', typeName: 'sy', typeIndex: 0, levelIndex: 1 }
    storage.set('trainIndex', chosen)
    const types = structuredClone(examTypes.Violin!)
    for (const level of types[0]!.content[0]!.level) level.version = '7'
    store.files['Violin.json'] = types
    publish('147', item('Violin.json', '2'))
    await start()
    expect((await files.list('_documents/cloudMusicXML')).map(({ name }) => name)).toEqual(
      scores.map((id) => `${id}.d`),
    )
    expect(scores.map((id) => storage.get('OUTDATED_SCORES')!.includes(id))).toEqual([true, false])
    expect(storage.get('resourceList')!.resourceList.at(-1)).toMatchObject({ resName: 'Violin-sy-2', resVer: 7 })
  })

  it('cannot reach outside the folder of a resource', async () => {
    await files.write('_documents/take.mp3', 'mine')
    publish('147', { ...item('../take.mp3', '1', 'tone') }, item('../../take.json', '1'))
    store.files['take.json'] = []
    await start()
    expect(await files.readText('_documents/take.mp3')).toBe('mine')
    expect(storage.get('resourceList')!.packageVer).toBe('146')
  })
})

it.each([
  ['musicTotal', '[{"half'],
  ['Cello', '[{"half'],
  ['Cello', '{"code":502}'],
])('a lost or broken %s comes back, and the published one at the next start: %s', async (name, broken) => {
  await start()
  await files.write(`_documents/musicJSON/${name}.json`, broken)
  await start()
  expect(useAppStore().musicALLJSON).toHaveLength(musicTotal.length)
  expect(JSON.parse(await files.readText(`_documents/musicJSON/${name}.json`))).toEqual(
    { ...examTypes, musicTotal }[name],
  )
  publish('146', item(`${name}.json`, '5'))
  await start()
  expect(asked).toEqual([`${name}.json`])
})

describe('a new version of the app', () => {
  it.each([
    ['1.2.94', '1.2.94', false, undefined],
    ['1.2.94', '1.2.100', false, false],
    ['1.2.94', '1.2.100', true, true],
    ['1.2.94', '1.3.0', false, true],
    ['1.10.0', '1.9.9', true, undefined],
    ['1.2.94', '2.0.0', false, true],
  ])('running %s, offered %s (compulsory: %s)', async (appVersion, offered, strongUpDate, compulsory) => {
    vi.spyOn(device, 'info').mockReturnValue({ ...device.info(), appVersion })
    const android = { ...version.tolvConfigDataVer.android, version: offered, strongUpDate }
    store.version = { ...version, tolvConfigDataVer: { android } }
    await start()
    expect(splash.offerUpdate.mock.lastCall?.[0].strongUpDate).toBe(compulsory)
  })
})

describe('the banners', () => {
  const types = ['teacher', 'cloudClass', 'tolv', 'yueli', 'global']
  const user = { objectId: 'u', mobilePhoneNumber: '', nickName: '', avatarUrl: '', unionId: '', deviceID: '' }
  let courses: unknown[] | undefined

  beforeEach(() => {
    fakePhone({
      request: async ({ url }) => {
        if (url.includes('selectedCourse') && courses) return { status: 200, data: { results: courses } }
        if (!url.includes('version.json')) throw new Error('offline')
        const appStartBanner = types.map((type) => ({ type, url: type, showTime: 1000 }))
        return { status: 200, data: { ...version, appStartBanner } }
      },
    })
  })

  it.each([
    ['nobody', undefined, [], 'cloudClass tolv yueli', 3000, false],
    ['"undefined"', { userId: 'undefined', role: '1' }, [], 'cloudClass tolv yueli', 3000, false],
    ['a teacher', { userId: 'u', role: '1' }, [], 'teacher', 1000, true],
    ['a student without lessons', { userId: 'u', role: '2' }, [], 'cloudClass', 1000, false],
    ['a student with lessons', { userId: 'u', role: '2' }, [{}], 'global', 1000, true],
    ['a student, backend away', { userId: 'u', role: '2' }, undefined, 'cloudClass yueli', 6000, false],
  ])('for %s', async (_who, profile, found, chosen, timeout, showEnter) => {
    courses = found
    await initDatabase()
    if (profile) await insertUserInfo({ ...user, ...profile })
    await start()
    expect(shown()).toMatchObject({ timeout, showEnter })
    expect(
      shown()
        .banners.map(({ type }) => type)
        .join(' '),
    ).toBe(chosen)
  })

  it('come after seconds, not minutes, on a line that swallows every request', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout'] })
    let waiting = 0
    const request = () => {
      // both are asked side by side
      if (++waiting === 2) setImmediate(() => vi.advanceTimersByTime(10_000))
      return new Promise<never>(() => {})
    }
    fakePhone({ request })
    await initDatabase()
    await insertUserInfo({ ...user, userId: 'u', role: '2' })
    await start()
    vi.useRealTimers()
    expect(shown()).toMatchObject({ timeout: 6000 })
    expect(useAppStore().musicALLJSON).toHaveLength(musicTotal.length)
  })
})

it('still knows without network what the last user has told', async () => {
  setActivePinia(createPinia())
  const user = { ...useAppStore().userInfo, objectId: 'student001', userId: 'student001' }
  await insertUserInfo({ ...user, personInfo: { name: '小雨' }, yueli: { objectId: 'theory', unionId: 'union' } })
  expect(await restoreUser()).toBe(true)
  expect(useAppStore().yueliUserInfo).toEqual({ objectId: 'theory', unionId: 'union' })
  expect(useAppStore().userInfo).toMatchObject({ objectId: 'student001', personInfo: { name: '小雨' } })
})

it('restores a newcomer whose database has never come', async () => {
  fakePhone({ request: () => Promise.reject(new Error('offline')) })
  storage.set('TOLV_USER_INFO', { objectId: 'new', userId: 'new' } as UserInfo)
  expect(await restoreUser()).toBe(true)
  expect(useAppStore().userInfo.objectId).toBe('new')
})
