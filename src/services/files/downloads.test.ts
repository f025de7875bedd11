import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { strToU8, zipSync } from 'fflate'
import { createPinia, setActivePinia } from 'pinia'
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { files, storage, type ResourceItem } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { memoryFiles } from '@/phone/files/memory'
import { networkFor } from '@/phone/network/network'
import { useAppStore } from '@/store'
import {
  checkBeforeEntering,
  checkExistScoreFile,
  checkScorePNGFile,
  deleteDownLoadFile,
  downLoadAbort,
  downLoadFiles,
  downloadTargetFile,
  getServerResourceList,
  markOutdated,
  renewIfOutdated,
} from '.'
import { formatByteSize } from './progress'

const store = vi.hoisted(() => ({ address: '' }))
vi.mock('@/data/config', async (actual) => ({
  ...(await actual<object>()),
  get MUSIC_BASE_URL() {
    return store.address
  },
}))

const offered: ResourceItem[] = [
  { downloadFlag: '0', resName: 'HornHP.zip', resType: 'zip', resUrl: 'musicHP/', resVer: '3' },
]
const version = { resourceList: { packageVer: '146', resourceList: offered } }
const archive = zipSync({ 'HornHP/HornHP.json': strToU8('{}') })

const asked: string[] = []
let release: (() => void) | undefined
function answer(path: string, reply: ServerResponse) {
  if (path === '/musicJSON/version.json') return reply.end(JSON.stringify(version))
  if (path === '/musicHP/HornHP.zip') return reply.end(archive)
  if (/none|half\.d/.test(path)) return reply.writeHead(404).end()
  if (!path.includes('slow')) return reply.end(path)
  reply.writeHead(200, { 'content-length': 200_000 }).write('x'.repeat(150_000))
  release = () => reply.end('x'.repeat(50_000))
}
const server = createServer(({ url }, reply) => {
  asked.push(url!)
  answer(url!, reply)
})
beforeAll(async () => {
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready))
  store.address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
})
afterAll(() => {
  server.closeAllConnections()
  server.close()
})

beforeEach(() => {
  setActivePinia(createPinia())
  const memory = memoryFiles()
  fakePhone({ ...memory, download: networkFor(memory.files).download })
  asked.length = 0
  vi.spyOn(console, 'error').mockImplementation(() => {})
})

const score = (id: string) => ({
  localUrl: `_documents/cloudMusicXML/${id}.d`,
  netUrl: `${store.address}/cloudMusicXML/${id}.d`,
})
const has = async (path: string) => (await files.find(path)) !== null
const progress = () => useAppStore().downLoadInfo
const halfway = () => expect.poll(() => progress().downloadedSize).toBe('0.15 M')

describe('a batch', () => {
  it('fetches all it can and names what did not arrive', async () => {
    const items = ['a', 'none', 'c'].map(score)
    await expect(downLoadFiles(items)).rejects.toEqual([items[1]!.netUrl])
    expect(await Promise.all(items.map(({ localUrl }) => has(localUrl)))).toEqual([true, false, true])

    asked.length = 0
    await expect(downLoadFiles(items)).rejects.toEqual([items[1]!.netUrl])
    expect(asked).toEqual(['/cloudMusicXML/none.d'])
  })

  it('tells how far it is while files come in', async () => {
    const items = ['a', 'slow'].map(score)
    const done = downLoadFiles(items)
    await halfway()
    expect(progress()).toMatchObject({ isErrorFlag: false, percentage: 87, totalSize: '0.20 M' })
    expect(progress().netWorkSpeed).toMatch(/^\d+\.\d\d (B|KB|M|G)$/)
    release!()
    expect(await done).toBe(true)
    expect(progress().percentage).toBe(100)
  })

  it('goes on with the next file when the running one is cancelled', async () => {
    const items = ['slow', 'b'].map(score)
    const done = downLoadFiles(items)
    await halfway()
    downLoadAbort()
    expect(progress()).toMatchObject({ isErrorFlag: false, percentage: 0 })
    deleteDownLoadFile()
    await expect(done).rejects.toEqual([items[0]!.netUrl])
    expect(await Promise.all(items.map(({ localUrl }) => has(localUrl)))).toEqual([false, true])

    downLoadAbort()
    deleteDownLoadFile()
    expect(await has(items[1]!.localUrl)).toBe(true)
  })

  it('unpacks a chart package and records it once', async () => {
    const horn = { localUrl: '_doc/musicHP/HornHP.zip', netUrl: `${store.address}/musicHP/HornHP.zip` }
    const others = [{ ...offered[0]!, resName: 'Horn.json', resUrl: 'musicJSON/Horn.json' }]
    storage.set('resourceList', { packageVer: '1', resourceList: others })
    for (const _again of [1, 2]) await downLoadFiles([horn, score('a')])
    expect((await files.list('_doc/musicHP')).map(({ name }) => name)).toEqual(['HornHP'])
    expect(await files.readText('_doc/musicHP/HornHP/HornHP.json')).toBe('{}')
    expect(storage.get('resourceList')).toEqual({
      packageVer: '1',
      resourceList: [...others, { ...offered[0], resUrl: 'musicHP/HornHP.zip' }],
    })
  })

  it('fetches without a stored list, and records nothing then', async () => {
    const horn = { localUrl: '_doc/musicHP/HornHP.zip', netUrl: `${store.address}/musicHP/HornHP.zip` }
    storage.set('resourceList', '{broken' as never)
    expect(await downLoadFiles([horn])).toBe(true)
    expect(storage.text('resourceList')).toBe('{broken')
  })

  it('fetches nothing without a version file', async () => {
    await files.write('_documents/musicJSON/version.json', '<html>')
    const items = ['a', 'b'].map(score)
    await expect(downLoadFiles(items)).rejects.toEqual(items.map(({ netUrl }) => netUrl))
    expect(await getServerResourceList()).toBe(false)
    expect(asked).toEqual([])
  })

  it('refuses names that lead elsewhere', async () => {
    await files.write('_documents/musicJSON/Horn.json', 'old')
    const evil = score('../musicJSON/Horn.json')
    evil.localUrl = evil.localUrl.replace(/\.d$/, '')
    const fresh = score('x/../../tone/a')
    await expect(downLoadFiles([evil, fresh])).rejects.toEqual([evil.netUrl, fresh.netUrl])
    expect(asked).toEqual(['/musicJSON/version.json'])
    expect(await files.readText('_documents/musicJSON/Horn.json')).toBe('old')
  })
})

describe('score files', () => {
  const both = ['_documents/cloudMusicXML/a.d', '_doc/musicImg/a.png']

  it.each([
    [undefined, { png: false, d: true }],
    ['20201020', { png: true, d: true }],
  ])('come with a picture only in version 20201020: %s', async (scoreVersion, expected) => {
    expect(await checkBeforeEntering('a', scoreVersion)).toBe(true)
    expect(await checkExistScoreFile('a')).toEqual(expected)
    expect(await checkBeforeEntering('none', scoreVersion)).toBe(false)
  })

  it('are replaced when a new picture comes, and stay with an old one', async () => {
    await files.write(both[0]!, 'old')
    expect(await checkScorePNGFile('a')).toBe(true)
    expect(await files.readText(both[0]!)).toBe('/cloudMusicXML/a.d')

    expect(await checkScorePNGFile('a')).toBe(true)
    expect(asked).toEqual(['/cloudMusicXML/a.png', '/cloudMusicXML/a.d'])
  })

  it('stay when the line drops between a new picture and its score, and the next try brings both', async () => {
    await files.write('_documents/cloudMusicXML/half.d', 'old')
    expect(await checkScorePNGFile('half')).toBe(false)
    expect(await files.readText('_documents/cloudMusicXML/half.d')).toBe('old')
    expect(await has('_doc/musicImg/half.png')).toBe(false)
  })

  it('stay when they come together with the picture', async () => {
    await Promise.all([checkScorePNGFile('a'), downloadTargetFile('cloudMusicXML/a.d')])
    expect(await Promise.all(both.map(has))).toEqual([true, true])
  })

  it.each([
    ['none', 'old'],
    ['half', 'old'],
    ['m1', 'new'],
  ])('of a level that has become newer are good until both parts of the new one are here: %s', async (id, expected) => {
    const paths = [`_documents/cloudMusicXML/${id}.d`, `_doc/musicImg/${id}.png`]
    for (const path of paths) await files.write(path, 'old')
    markOutdated([id])
    await renewIfOutdated(id)
    const contents = await Promise.all(paths.map(files.readText))
    expect(contents.map((text) => (text === 'old' ? 'old' : 'new'))).toEqual([expected, expected])
    expect(storage.get('OUTDATED_SCORES')).toEqual(expected === 'old' ? [id] : [])
  })

  it('stay when no picture comes', async () => {
    await files.write('_documents/cloudMusicXML/none.d', 'old')
    expect(await checkScorePNGFile('none')).toBe(false)
    expect(await has('_documents/cloudMusicXML/none.d')).toBe(true)
  })
})

it('fetches a relative path to the same place, and shows when that fails', async () => {
  expect(await downloadTargetFile('tone/Horn.tone')).toBe(true)
  expect(await files.readText('_documents/tone/Horn.tone')).toBe('/tone/Horn.tone')
  expect(await downloadTargetFile('tone/none.tone')).toBe(false)
  expect(progress()).toEqual({ isErrorFlag: true, netWorkSpeed: 0, percentage: 0, totalSize: 0, downloadedSize: 0 })
})

it.each([
  [0, '0.00 B'],
  [99, '99.00 B'],
  [150, '0.15 KB'],
  [99_999, '100.00 KB'],
  [100_000, '0.10 M'],
  [2_048_000, '2.05 M'],
  [1_500_000_000, '1.50 G'],
])('shows %i bytes as %s', (bytes, text) => expect(formatByteSize(bytes)).toBe(text))
