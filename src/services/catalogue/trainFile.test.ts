import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { musicTotal } from '@/data/catalogue'
import { MUSIC_BASE_URL } from '@/data/config'
import { fakePhone } from '@/phone/fake'
import * as files from '../files'
import { downloadDemoScoreJson, getDemoScoreConfigJson } from './demoScores'
import { checkAndDownloadTrainFile } from './trainFile'

vi.mock('../files', () => ({
  checkScorePNGFile: vi.fn(async () => false),
  isExistFile: vi.fn(async () => false),
  renewIfOutdated: async () => {},
  downLoadFiles: vi.fn(async () => true),
  writeFile: vi.fn(async () => 'write success'),
  readJson: vi.fn(async () => Promise.reject('[demoScoreConfig] file open err')),
}))

beforeEach(() => {
  setActivePinia(createPinia())
  vi.clearAllMocks()
  vi.spyOn(console, 'error').mockImplementation(() => {})
})

const id = 'Horn-sy-1-1-1'
const netUrl = `${MUSIC_BASE_URL}/cloudMusicXML/${id}.d`

it('fetches a score only when the phone lacks it', async () => {
  expect(await checkAndDownloadTrainFile(id)).toMatchObject({ code: '0001' })
  expect(files.downLoadFiles).toHaveBeenCalledWith([{ localUrl: `_documents/cloudMusicXML/${id}.d`, netUrl }])
  vi.mocked(files.isExistFile).mockResolvedValueOnce(true)
  expect(await checkAndDownloadTrainFile(id)).toMatchObject({ code: '0001' })
  expect(files.downLoadFiles).toHaveBeenCalledOnce()
})

it('names the file that could not be fetched', async () => {
  vi.mocked(files.downLoadFiles).mockRejectedValueOnce([netUrl])
  const data = [{ netUrl, localPath: '_documents/cloudMusicXML/' }]
  expect(await checkAndDownloadTrainFile(id)).toMatchObject({ code: '0002', data })
})

it('keeps the last list of demonstration pieces that had any', async () => {
  const config = { packageVer: 2, date: '', scoreJson: [{ engName: 'Horn' }] }
  const answers = (data: object) => fakePhone({ request: async () => ({ status: 200, data }) })
  answers(config)
  expect(await downloadDemoScoreJson()).toMatchObject({ code: '0000' })
  expect(files.writeFile).toHaveBeenCalledWith('musicJSON', 'demoScoreConfig.json', JSON.stringify(config))

  answers({ scoreJson: [] })
  expect(await downloadDemoScoreJson()).toMatchObject({ code: '9999' })
  vi.mocked(files.readJson).mockResolvedValueOnce('{}')
  expect(await downloadDemoScoreJson()).toMatchObject({ code: '0000' })
  expect(files.writeFile).toHaveBeenCalledOnce()
})

it.each([['{"scoreJson":[]}'], ['null'], ['{broken'], [undefined]])(
  'has a piece for each instrument when the stored list is %s',
  async (stored) => {
    if (stored) vi.mocked(files.readJson).mockResolvedValueOnce(stored)
    const { scoreJson } = await getDemoScoreConfigJson()
    expect(scoreJson).toHaveLength(musicTotal.length)
    expect(scoreJson.map((row) => row.demoScore.musicScoreId)).toContain('Trombone-syx-1-1-1')
  },
)
