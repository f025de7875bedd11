/*
 * Holds `Files` and `Zip` to their contract on a tree in memory, which goes through the same
 * `phoneFiles` as the browser's disk; the worker and the private disk have no part in it. Each
 * test begins with new files. Archives are made and opened with fflate directly, so that the tests
 * see what is really in them.
 */
import { strToU8, unzipSync, zipSync } from 'fflate'
import { beforeEach, expect, it } from 'vitest'
import type { Files, Zip } from './contract'
import { memoryFiles } from './memory'

let files: Files
let zip: Zip
beforeEach(() => {
  ;({ files, zip } = memoryFiles())
})

/**
 * A name that ends with "/" becomes the entry of a folder.
 */
const archive = (content: Record<string, string>) =>
  new Blob([zipSync(Object.fromEntries(Object.entries(content).map(([name, text]) => [name, strToU8(text)])))])
const packed = async (path: string) => Object.keys(unzipSync(new Uint8Array(await files.readBytes(path)))).sort()
/**
 * Direct children only, since `list` doesn't go deeper.
 */
const below = async (folder: string) => (await files.list(folder)).map(({ path }) => path).sort()

// `_docs` only begins like a root and is none, so it lands below `_doc/`. A root gets its "/" at
// the end even when the caller leaves it out.
it.each([
  ['_doc/a.txt', '/_doc/a.txt', '_doc/a.txt'],
  ['//_documents//tone/x.tone', '/_documents/tone/x.tone', '_documents/tone/x.tone'],
  ['a.txt', '/_doc/a.txt', '_doc/a.txt'],
  ['_docs/a.txt', '/_doc/_docs/a.txt', '_doc/_docs/a.txt'],
  ['/_doc', '/_doc/', '_doc/'],
])('spells the path %j as %s and %s', (path, full, app) => {
  expect([files.toFullPath(path), files.toAppPath(path)]).toEqual([full, app])
})

it('finds one file under every spelling of its path', async () => {
  // The ".." stays within `_doc/` and is resolved: the file is `_doc/poster 1.png`.
  await files.write('musicImg/../poster 1.png', 'x')
  const root = await files.root('PRIVATE_DOC')
  // The third spelling has a double "/", and the last two name no root, which means `_doc/`.
  for (const folder of [root.path, root.fullPath, `${root.fullPath}/`, '', '/'])
    expect(await files.readText(`${folder}poster 1.png`)).toBe('x')
})

// Two of these paths end in another root that exists. They are refused all the same, because they
// leave the one they began in. The empty path is `_doc/` itself.
it.each([
  ['writing', () => files.write('_doc/../_documents/x', '')],
  ['reading', () => files.readText('../x')],
  ['removing', () => files.remove('/_temp/a/../../_doc/x')],
  ['a backslash', () => files.write('_doc/..\\x', '')],
  ["changing the app's own files", () => files.write('_www/index.html', '')],
  ['removing a root', () => files.remove('')],
  ['a temporary file with a path for a name', () => files.temporary('../x', new Blob())],
])('refuses what leaves its place: %s', async (_case, call) => {
  await expect(call()).rejects.toMatchObject({ code: 'forbidden' })
})

// Only the exact ".." is refused; `..a` is an ordinary name.
it.each([
  ['', false],
  ['.', false],
  ['..', false],
  ['a/b', false],
  ['a\\b', false],
  ['..a', true],
  ['第一课 1%.png', true],
])('knows whether %j is a name', (text, answer) => expect(files.isName(text)).toBe(answer))

it('creates missing folders, lists them and removes them with everything in them', async () => {
  await files.write('_documents/a/b/c.txt', 'four')
  expect(await files.list('_documents/a/b')).toEqual([
    { name: 'c.txt', path: '_documents/a/b/c.txt', fullPath: '/_documents/a/b/c.txt', isDirectory: false, size: 4 },
  ])
  expect(await files.find('/_documents/a/')).toMatchObject({ name: 'a', path: '_documents/a/', isDirectory: true })
  await files.remove('_documents/a')
  // The second call finds nothing and must succeed too.
  await files.remove('_documents/a')
  expect(await below('_documents')).toEqual([])
  expect(await files.find('_documents/a/b/c.txt')).toBeNull()
})

it('opens folders as asked', async () => {
  await expect(files.folder('_doc/new', { create: false })).rejects.toMatchObject({ code: 'missing' })
  // This also proves that the refused call above created nothing, or `exclusive` would fail here.
  expect((await files.folder('_doc/new', { exclusive: true })).path).toBe('_doc/new/')
  await expect(files.folder('_doc/new', { exclusive: true })).rejects.toMatchObject({ code: 'failed' })
  await files.folder('_doc/new')
  expect(await files.list((await files.folder('_www/static/musicZIP')).path)).toEqual([])
})

// `_doc/` exists, but a folder has no content to read, so it counts as missing as well.
it.each([
  ['a missing file', () => files.readText('_doc/none')],
  ['a folder as a file', () => files.readBytes('_doc/')],
  ['a missing folder', () => files.list('_doc/none')],
  ['the address of a missing file', () => files.address('_doc/none')],
])('rejects with "missing" on reading %s', async (_case, call) => {
  await expect(call()).rejects.toMatchObject({ code: 'missing' })
})

it('carries out calls on one path in their order, awaited or not', async () => {
  // Nothing is awaited between the calls, so each answer shows what the calls before it left. The
  // list of `_doc/a` has to wait for the write to `_doc/a/x` inside it and tells 2, the size of
  // "22". The last write has to create the removed folder again.
  const answers = [
    files.write('_doc/a/x', '1'),
    files.readText('_doc/a/x'),
    files.write('_doc/a/x', '22'),
    files.list('_doc/a').then(([file]) => file?.size),
    files.remove('_doc/a'),
    files.find('_doc/a/x'),
    files.readText('_doc/a/x').catch(({ code }) => code),
    files.write('_doc/a/x', '4'),
    files.readText('_doc/a/x'),
  ]
  expect(await Promise.all(answers)).toEqual([undefined, '1', undefined, 2, undefined, null, 'missing', undefined, '4'])
})

it('keeps an address until the file changes, then gives a new one', async () => {
  const content = async (address: string) => (await fetch(address)).text()
  await files.write('_doc/x', 'old')
  const first = await files.address('_doc/x')
  // A change to another file must leave the address of this one as it is.
  await files.write('_doc/y', 'other')
  expect(await files.address('/_doc/x')).toBe(first)
  await files.write('_doc/x', 'new')
  expect(await content(await files.address('_doc/x'))).toBe('new')
  // The old address has to fail, not go on giving the old content.
  await expect(content(first)).rejects.toThrow()
})

it('keeps two temporary files of one name apart', async () => {
  // Both calls are under way at once with the same name, so a folder between `_temp/` and the name
  // has to tell them apart.
  const paths = await Promise.all(['a', 'b'].map((text) => files.temporary('IMG_1.jpg', new Blob([text]))))
  // `readText` is passed on bare, so it has to work without its `this`.
  expect(await Promise.all(paths.map(files.readText))).toEqual(['a', 'b'])
  for (const path of paths) expect(path).toMatch(/^_temp\/.*\/IMG_1\.jpg$/)
})

it('unpacks an archive with its folders', async () => {
  // The backslash in `b\2.png` separates a folder from a file, and `empty/` must appear though no
  // file lies in it.
  await files.write('_doc/musicHP/HornHP.zip', archive({ 'Horn/1.png': 'one', 'empty/': '', 'b\\2.png': 'two' }))
  await zip.extract('_doc/musicHP/HornHP.zip', '_doc/musicHP/')
  expect(await files.readText('_doc/musicHP/Horn/1.png')).toBe('one')
  expect(await files.readText('_doc/musicHP/b/2.png')).toBe('two')
  expect(await files.list('_doc/musicHP/empty')).toEqual([])
})

it('shows what an archive has replaced before it broke off', async () => {
  await files.write('_doc/musicHP/1.png', 'old')
  // A folder in the place of the second entry makes the unpacking fail after the first has been
  // written.
  await files.folder('_doc/musicHP/2.png')
  // Asked for beforehand, so that there is an address of the old content, which must be given up
  // even though `extract` rejects.
  await files.address('_doc/musicHP/1.png')
  await files.write('_temp/x.zip', archive({ '1.png': 'new', '2.png': 'a folder is there' }))
  await expect(zip.extract('_temp/x.zip', '_doc/musicHP')).rejects.toMatchObject({ code: 'failed' })
  expect(await (await fetch(await files.address('_doc/musicHP/1.png'))).text()).toBe('new')
})

// `../musicHP2/evil` is the subtle one: its full path begins with the same letters as
// `_doc/musicHP`, so comparing the beginnings without a "/" would let it pass.
it.each(['../evil', 'a/../../evil', '..\\evil', '../../_documents/evil', '../musicHP2/evil'])(
  'writes nothing of an archive whose entry leaves the folder: %s',
  async (name) => {
    await files.write('_temp/x.zip', archive({ 'good.png': '', [name]: '' }))
    await expect(zip.extract('_temp/x.zip', '_doc/musicHP')).rejects.toMatchObject({ code: 'forbidden' })
    // `good.png` comes first in the archive and is missing too, as is the folder `musicHP`: the
    // names are checked before the first write.
    expect(await below('_doc')).toEqual([])
  },
)

it('rejects what is no archive', async () => {
  await files.write('_temp/x.zip', '<html>404</html>')
  await expect(zip.extract('_temp/x.zip', '_doc')).rejects.toMatchObject({ code: 'failed' })
})

it('packs a folder into an archive inside it, with the database that belongs there', async () => {
  // Nothing opens these bytes as a database; the test looks at names only.
  const bytes = strToU8('SQLite format 3')
  ;({ files, zip } = memoryFiles(async () => [{ path: '_doc/tolvData.db', bytes }]))
  await files.write('_doc/localstorage.json', '{}')
  await files.write('_doc/musicImg/1.png', 'x')
  // In the second round `db_1.zip` already lies in the folder being packed, and it must not pack
  // itself.
  for (const _again of [1, 2]) await zip.compress('_doc/', '_doc/db_1.zip')
  expect(await packed('_doc/db_1.zip')).toEqual(['localstorage.json', 'musicImg/1.png', 'tolvData.db'])

  await zip.compress('_doc/musicImg', '_temp/2.zip')
  // This file isn't in the tree. It comes from the function given to `memoryFiles`, and can still
  // be packed by its path.
  await zip.compress('_doc/tolvData.db', '_temp/3.zip')
  await zip.compress('_doc/musicImg/1.png', '_temp/4.zip')
  expect(await Promise.all([2, 3, 4].map((n) => packed(`_temp/${n}.zip`)))).toEqual([
    ['1.png'],
    ['tolvData.db'],
    ['1.png'],
  ])
  // A source that doesn't exist is an error, not an empty archive.
  await expect(zip.compress('_doc/none', '_temp/5.zip')).rejects.toMatchObject({ code: 'missing' })
})
