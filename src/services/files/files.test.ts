import { describe, expect, it, vi } from 'vitest'
import { builtInMusicJSON } from '@/data/catalogue'
import { builtInHandPosition } from '@/data/handPosition'
import { files, storage, type Upload } from '@/phone'
import { fakePhone } from '@/phone/fake'
import {
  asResourceLoad,
  asResourceMusicHandPositionHPLoad,
  deleteTargetDir,
  deleteTargetFile,
  getTrainIndexStorage,
  getTrainOptionStorage,
  isExistFile,
  isExistTargetFile,
  readJson,
  uploadFileToOss,
  writeFile,
} from '.'
import { unzipFolderOf } from './batch'
import { localJSON } from './localJSON'

describe('local files', () => {
  it('are written whole, read, found and deleted', async () => {
    for (const text of ['a longer text', '短'])
      expect(await writeFile('musicJSON', 'Horn.json', text)).toBe('write success')
    expect(await readJson('Horn')).toBe('短')
    expect(await isExistTargetFile('musicJSON/Horn.json')).toBe(true)
    expect(await isExistFile('/_documents/musicJSON/Horn.json')).toBe(true)
    for (const _again of [1, 2]) expect(await deleteTargetFile('musicJSON/Horn.json')).toBe(true)
    expect(await isExistTargetFile('_documents/musicJSON/Horn.json', true)).toBe(false)
    for (const _again of [1, 2]) expect(await deleteTargetDir('musicJSON')).toBe(true)
    await expect(readJson('Horn')).rejects.toContain('[_documents/musicJSON/Horn.json] read File error{')
  })

  it.each([
    ['a folder in place of a file', () => deleteTargetFile('musicJSON/')],
    ['a file elsewhere', () => deleteTargetFile('tone/../musicJSON/a.json')],
    ['a folder elsewhere', () => deleteTargetDir('tone/../musicJSON')],
    ['the root', () => deleteTargetDir('')],
    ['another file to write', () => writeFile('tone', '../musicJSON/a.json', '')],
    ['another file to read', () => readJson('../musicJSON/a')],
  ])('stay out of reach of names that mean %s', async (_case, call) => {
    await writeFile('musicJSON', 'a.json', 'kept')
    await expect(call()).rejects.toBeTypeOf('string')
    expect(await readJson('a')).toBe('kept')
  })

  it.each([
    ['_doc/musicHP/HornHP.zip', '_doc/musicHP/'],
    ['_documents/musicXML/Trombone-1.2.zip', '_documents/musicXML/Trombone/'],
    ['_documents/musicXML/Oboe.zip', '_documents/musicXML/Oboe/'],
  ])('%s unpacks into %s', (archive, folder) => expect(unzipFolderOf(archive)).toBe(folder))
})

describe('built-in data', () => {
  it('becomes the catalogue files that a start needs, for every instrument that is open', async () => {
    const [first, ...others] = builtInMusicJSON.musicTotal
    first!.disableFlag = '0'
    const { packageVer, resourceList } = await asResourceLoad()
    first!.disableFlag = '1'

    const names = others.map(({ engName }) => `${engName}.json`)
    const written = (await files.list('_documents/musicJSON')).map(({ name }) => name)
    expect(written.sort()).toEqual([...names, 'musicTotal.json', 'version.json'].sort())
    expect(resourceList.map(({ resName }) => resName)).toEqual([`${first!.engName}.json`, ...names])
    expect(resourceList[1]).toEqual({
      resName: names[0],
      resType: 'json',
      resVer: '1',
      resUrl: `musicJSON/${names[0]}`,
    })
    expect(packageVer).toBe('146')
    expect(JSON.parse(await readJson('Horn'))[0].content[0].musicInstrument).toBe('Horn')
  })

  it('replaces the fingering charts', async () => {
    await writeFile('musicHandPosition', 'TubaHP.json', 'changed')
    expect(await asResourceMusicHandPositionHPLoad()).toBe(true)
    expect(await files.list('_documents/musicHandPosition')).toHaveLength(11)
    const chart = await files.readText('_documents/musicHandPosition/TubaHP.json')
    expect(JSON.parse(chart)).toEqual(builtInHandPosition.Tuba)
  })

  it('fails with the file that could not be written', async () => {
    await files.write('_documents/musicHandPosition/FluteHP.json/x', '')
    const failure = 'write handPosition /_documents/FluteHP.json error'
    await expect(asResourceMusicHandPositionHPLoad()).rejects.toBe(failure)
    expect(await files.list('_documents/musicHandPosition')).toHaveLength(4)
  })
})

it('knows a whole syllabus position from an instrument alone', async () => {
  expect([await getTrainIndexStorage(), await getTrainOptionStorage()]).toEqual([false, {}])
  const instrument = {
    instrumentName: 'Violin',
    instrumentNameCn: '小提琴',
    typeName: '',
    typeIndex: -1,
    levelIndex: -1,
  }
  storage.set('trainIndex', instrument)
  expect([await getTrainIndexStorage(), await getTrainOptionStorage()]).toEqual([false, instrument])
  const whole = { ...instrument, typeName: 'sy', typeIndex: 0, levelIndex: 0 }
  storage.set('trainIndex', whole)
  expect([await getTrainIndexStorage(), await getTrainOptionStorage()]).toEqual([whole, whole])
})

it.each([
  [200, '{"url":"https://x.example/a.mp3"}', 'https://x.example/a.mp3'],
  [200, '{}', 'Fail'],
  [200, '<html>', 'Fail'],
  [500, '{"url":"https://x.example/a.mp3"}', 'Fail'],
  [0, '', 'Fail'],
])('an upload answered with %i and %s gives %s', async (status, text, result) => {
  const upload = vi.fn<Upload>(() => ({ finished: Promise.resolve({ status, text }), abort: () => {} }))
  fakePhone({ upload })
  expect(await uploadFileToOss('/_documents/a.mp3')).toBe(result)
  expect(upload.mock.calls[0]).toMatchObject([
    expect.stringMatching(/\/tolvFileProxy\/ali_file$/),
    { file: '/_documents/a.mp3', field: 'image', fields: [['logo', 'logo']] },
    {},
  ])
})

it('opens and removes the folders of local JSON files', async () => {
  const folder = await localJSON.getJSONFolder()
  await expect(localJSON.readFile(folder, 'a.json')).rejects.toBe("[a.json] file doesn't exist")
  await localJSON.getTargetFileFolder('musicJSON/a.json')
  expect(await localJSON.loadJSON('a')).toBe('')
  expect(await localJSON.deleteJson()).toBe(true)
  expect(await isExistTargetFile('musicJSON')).toBe(false)
  await expect(localJSON.getAppFolder('HOME' as never)).rejects.toBe('unknown tag type: HOME')
})
