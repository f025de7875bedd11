/*
 * Runs the library's keep functions against a fake phone and the real practice database functions.
 * Each test starts with an empty log, a working line and a new store. The fake download notes the
 * last part of the address in `fetched` and writes 'new' to its target, so a file's text tells
 * whether it was fetched again; with `online` off it writes nothing and answers status 0. Texts
 * from toasts, loading notes and dialogs all land in `said`, in the order they were shown.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createPinia, setActivePinia } from 'pinia'
import { files } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { initDatabase, selectAllMusicList, selectChapters } from '@/practice'
import { keepAlbum, keepScores } from './keepAlbum'
import { bringScore, keepScore } from './keepScore'

const score = {
  musicScoreId: 'm7',
  musicScoreName: '茉莉花',
  musicInstrumentEn: 'Flute',
  updatedAt: '2026-01-02 03:04:05',
}
const said: string[] = []
let fetched: string[] = []
let online = true

beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  setActivePinia(createPinia())
  said.length = 0
  fetched = []
  online = true
  fakePhone({
    dialogs: {
      toast: (text) => void said.push(text),
      showLoading: (text) => said.push(text!),
      modal: async ({ content }) => (said.push(content), 'confirm'),
    },
    download: (url, target) => {
      fetched.push(url.slice(url.lastIndexOf('/') + 1))
      const finished = online ? files.write(target, 'new').then(() => ({ status: 200 })) : { status: 0 }
      return { finished: Promise.resolve(finished), abort() {} }
    },
  })
  await files.write('_documents/musicJSON/version.json', '{}')
  await initDatabase()
})

// The picture is asked for before the score, and a file that already lies there doesn't spare the
// download.
it('fetches a new score with its picture, even over an older file', async () => {
  await files.write('_documents/cloudMusicXML/m7.d', 'old')
  expect(await keepScore(score)).toBe(true)
  expect(fetched).toEqual(['m7.png', 'm7.d'])
  expect(await files.readText('_documents/cloudMusicXML/m7.d')).toBe('new')
})

it('keeps the stamp of a listed score, which tells how new its file is', async () => {
  await keepScore(score)
  const { gategoryTag } = (await selectAllMusicList())[0]!
  expect(JSON.parse(gategoryTag)).toEqual({ updatedAt: score.updatedAt })
  // Emptied so that a download by the second call would show. The listed row is written back as it
  // was, so neither the 'x' nor the later time of the argument gets in: a newer stamp without a
  // newer file would hide the need for an update.
  fetched = []
  expect(await keepScore({ ...score, gategoryTag: 'x', updatedAt: '2027-01-01 00:00:00' })).toBe(true)
  expect(fetched).toEqual([])
  expect(await selectAllMusicList()).toMatchObject([{ gategoryTag }])
})

it.each([
  ['without network', 'm7', false],
  ['with an id that leads elsewhere', '../musicJSON/version', true],
  ['with an id that leads below', 'a/b', true],
])('lists nothing %s', async (_case, musicScoreId, isOnline) => {
  // Both odd ids fail with a working line, so it is the name check that refuses them. 'm7' passes
  // that check and fails at the download, before the row is inserted.
  online = isOnline
  expect(await keepScore({ ...score, musicScoreId })).toBe(false)
  expect(await selectAllMusicList()).toEqual([])
})

it('brings back lost files of a listed score, and opens it even if they do not come', async () => {
  await keepScore(score)
  await files.remove('_documents/cloudMusicXML/m7.d')
  // The row is still listed, so the failed restoring is only logged and the answer stays true.
  online = false
  expect(await bringScore(score)).toBe(true)
  online = true
  expect(await bringScore(score)).toBe(true)
  expect(await files.readText('_documents/cloudMusicXML/m7.d')).toBe('new')
})

it.each([
  ['the line is gone', '下载失败请重试', '下载成功0首,失败1首'],
  ['the phone is full', '手机空间不足，请清理后重试', '下载成功0首,失败1首\n手机空间不足，请清理后重试'],
])('says it when %s', async (_case, ofScore, ofAlbum) => {
  // The line is down in both cases; only the refused write changes the reason. Without it the
  // score gets the fallback it passed in, while the album passes an empty one, which leaves no
  // second line.
  online = false
  if (ofScore.startsWith('手机')) vi.spyOn(files, 'write').mockRejectedValue(new Error('no room'))
  expect(await bringScore(score)).toBe(ofScore)
  await keepScores([score])
  expect(said).toEqual(['乐谱下载中,共计1个', ofAlbum])
})

it('counts what arrived of an album, and lists the album once', async () => {
  // 'a/b' is refused as a name but doesn't stop the loop: 2 scores less 1 failed gives 1 kept, and
  // one failure is enough for false.
  expect(await keepScores([score, { ...score, musicScoreId: 'a/b' }])).toBe(false)
  expect(said).toEqual(['乐谱下载中,共计2个', '下载成功1首,失败1首'])
  const album = { albumId: 'a', albumName: '名曲', albumPic: '', instrumentNameEn: 'Flute' }
  await keepAlbum(album)
  await expect(keepAlbum(album)).resolves.toBeUndefined()
})

it('keeps the films and pictures of an album with chapters', async () => {
  const section = [{ type: 'video', title: '示范', url: 'https://a.b/1.mp4' }]
  // `totalListJSON` is what makes `keepAlbum` store the chapters besides listing the album.
  const album = { albumId: 'a2', albumName: '教程', totalListJSON: { chapter: [{ title: '第一章', section }] } }
  await keepAlbum(album as Parameters<typeof keepAlbum>[0])
  expect(await selectChapters('a2')).toEqual(album)
  expect(await selectChapters('a1')).toBeUndefined()
})
