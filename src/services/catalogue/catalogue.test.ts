import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { musicTotal } from '@/data/catalogue'
import { catalogues } from '@/data/catalogue/pieces'
import type { ExamType } from '@/data/catalogue/types'
import { storage, type RequestOptions } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { useAppStore } from '@/store'
import * as cloud from './cloudScores'
import { getMusicNameById, getMusicPagePara } from './pieces'
import { getDay, manageTrainRecordItem, matchTrainScore, matchTrainTime, matchTrainTimeByMin } from './times'

beforeEach(() => {
  setActivePinia(createPinia())
  fakePhone()
  vi.spyOn(console, 'error').mockImplementation(() => {})
})
afterEach(() => void vi.useRealTimers())

describe('times', () => {
  it.each([
    ['2026-03-05T12:00', 0, '2026-03-05'],
    ['2026-01-03T00:30', -6, '2025-12-28'],
  ])('at %s the day %s days on is %s', (now, offset, day) => {
    vi.useFakeTimers({ now: new Date(now) })
    expect(getDay(offset)).toBe(day)
  })

  it.each([
    [undefined, 0, [0, '']],
    ['', 0, [0, '']],
    [1, 1, [1, 'm']],
    ['61', 2, [2, 'm']],
    [3600, 60, [1, 'h']],
    [5400, 90, [1, 'h30m']],
    [400 * 86400, 576000, [1, 'Y1M']],
    [360 * 86400 + 60, 518401, [1, 'Y']],
  ])('%j seconds are %i minutes, in short %j', (seconds, minutes, short) => {
    expect(matchTrainTimeByMin(seconds)).toBe(minutes)
    expect(matchTrainTime(seconds)).toEqual(short)
  })

  it.each([
    [-1, '-'],
    ['-1', '-'],
    [undefined, 10],
    [0, 10],
    [9, 10],
    [85, 85],
  ])('a score of %j shows as %j', (score, shown) => expect(matchTrainScore(score)).toBe(shown))

  it('shares the time without playing among the ways to practise', () => {
    const run = { trainTimeBySec: 90, stayTimeBySec: 100, phase1Duration: 30, phase3Duration: 60 }
    manageTrainRecordItem(run)
    expect(run).toMatchObject({ phase1Duration: 33.33, phase2Duration: 0, phase3Duration: 66.67, phase4Duration: 0 })
    const withoutStay = { trainTimeBySec: 90, phase1Duration: 30 }
    manageTrainRecordItem(withoutStay)
    expect(withoutStay).toEqual({ trainTimeBySec: 90, phase1Duration: 30 })
  })
})

describe('pieces', () => {
  const catalogue = () =>
    musicTotal.map((row) => ({
      ...row,
      info: row.engName === 'Tuba' ? {} : structuredClone(catalogues[row.engName]!.types),
    }))
  const firstItem = (types: unknown) => (types as ExamType[])[0]!.content[0]!.level[0]!.trainList[0]!
  const scales = firstItem(catalogues.Violin!.types)

  it.each([
    ['Violin-sy-1-1', scales.name],
    ['Violin-sy-1-1-2', scales.scaleList![1]!.name],
    ['Violin-sy-1', 'Violin-sy-1'],
    ['Violin-xx-1-1', 'Violin-xx-1-1'],
    ['Violin-sy-99-1-1', 'Violin-sy-99-1-1'],
    ['Tuba-sy-1-1', 'Tuba-sy-1-1'],
    ['Kazoo-sy-1-1', ''],
  ])('%s is named %j, before and after the start has loaded the catalogue', (id, name) => {
    storage.set('MUSIC_ALL_JSON_DETAIL', catalogue())
    expect(getMusicNameById(id)).toBe(name)
    useAppStore().setMusicALLJSON(catalogue())
    expect(getMusicNameById(id)).toBe(name)
  })

  it('places a picture as its entry says, or all by default', () => {
    expect(getMusicPagePara('Violin-sy-1-1-1', 'phone')).toEqual({ marginTop: 0, zoom: 0.7, between: 7 })
    const loaded = catalogue()
    const { scaleList } = firstItem(loaded[0]!.info)
    Object.assign(scaleList![0]!, { marginTop: '12', zoom: '0.8', between: 5 })
    Object.assign(scaleList![1]!, { marginTop: 0, zoom: 0.8, between: 5 })
    useAppStore().setMusicALLJSON(loaded)
    expect(getMusicPagePara('Violin-sy-1-1-1', 'phone')).toEqual({ marginTop: 12, zoom: 0.8, between: 5 })
    const byDefault = { marginTop: 20, zoom: 0.7, between: 7 }
    expect(getMusicPagePara('Violin-sy-1-1-1', 'iPad')).toEqual(byDefault)
    expect(getMusicPagePara('Violin-sy-1-1-2', 'phone')).toEqual(byDefault)
    expect(getMusicPagePara('Tuba-sy-1-1', 'phone')).toEqual(byDefault)
  })
})

describe('cloud scores', () => {
  const sent: RequestOptions[] = []
  const answer = (data: unknown) =>
    fakePhone({ request: async (options) => (sent.push(options), { status: 200, data: data as object }) })
  const where = () => JSON.parse((sent.at(-1)!.data as { where: string }).where)

  it('searches by what was typed, among the scores of the instrument', async () => {
    answer({ results: [] })
    await cloud.searchMusicFromBmob(' No. 1 (a) ')
    expect(where()).toEqual({ musicScoreName: { $regex: 'No\\. 1 \\(a\\)' }, musicInstrumentEn: { $regex: '' } })
    storage.set('trainIndex', {
      instrumentName: 'Oboe',
      instrumentNameCn: '双簧管',
      typeName: '',
      typeIndex: -1,
      levelIndex: -1,
    })
    await cloud.searchAlbumFromBmob('a')
    expect(where()).toEqual({ albumName: { $regex: 'a' }, instrumentNameEn: { $regex: 'Oboe' } })
    await cloud.allAlbumFromBmob()
    expect(where()).toEqual({ instrumentNameEn: 'Oboe' })
  })

  it('says so when an album or its scores are missing, and finds no score without a network', async () => {
    answer({ results: [] })
    await expect(cloud.getMusicListByAlbumId('a')).rejects.toBeUndefined()
    expect(sent.at(-1)!.data).toMatchObject({ limit: 500 })
    await expect(cloud.getAlbumById('a')).rejects.toBeUndefined()
    answer(null)
    await expect(cloud.allAlbumFromBmob()).rejects.toEqual([])
    fakePhone()
    await expect(cloud.getAlbumById('a')).rejects.toMatchObject({ code: 999999 })
    expect(await cloud.getMusicScoreByMusicScoreId('a')).toEqual({ results: [], failed: true })
  })
})
