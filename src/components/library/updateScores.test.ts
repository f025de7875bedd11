/*
 * Puts one score with a chosen tag on a fake phone, runs `updateScores` over the list, and
 * compares the file's text and the stored tag afterwards. The fake server publishes one fixed
 * time, and downloads write 'new' over 'old', so the pair shows whether file and stamp moved
 * together. `done` collects the loading note and the closing toast.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { files } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { initDatabase, insertNewMusic, selectAllMusicList, updateMusic } from '@/practice'
import { updateScores } from './updateScores'

const done: string[] = []
/**
 * Has the same keys in the same order as the tag that `updateScores` writes, since the tests
 * compare the strings.
 */
const stamp = (updatedAt: string) => JSON.stringify({ updatedAt, gategoryTag: '' })
const path = (id: string) => `_documents/cloudMusicXML/${id}.d`
let status = 200
let online = true
let hasPictures = true

beforeEach(async () => {
  done.length = 0
  status = 200
  online = hasPictures = true
  fakePhone({
    dialogs: { showLoading: (text) => done.push(text!), toast: (text) => done.push(text) },
    request: async ({ data }) => {
      if (!online) throw new Error('no network')
      // An id containing 'unknown' gets an empty result, which is an answer and not a failure.
      const known = !JSON.stringify(data).includes('unknown') && { objectId: 'o', updatedAt: '2024-05-01 08:00:00' }
      return { status: 200, data: { results: known ? [known] : [] } }
    },
    download(url, target) {
      // Without pictures, m1.png gets 404 while m1.d still gets `status`.
      const code = hasPictures || !url.endsWith('.png') ? status : 404
      const written = code === 200 ? files.write(target, 'new') : Promise.resolve()
      return { finished: written.then(() => ({ status: code })), abort() {} }
    },
  })
  setActivePinia(createPinia())
  await initDatabase()
})

async function update(musicScoreId: string, gategoryTag: string) {
  await insertNewMusic({ musicScoreId })
  await updateMusic({ musicScoreId, gategoryTag })
  await files.write(path(musicScoreId), 'old')
  // The rows come from the database, as the later check does, so the test covers what was really
  // stored.
  await updateScores(await selectAllMusicList())
  const [row] = await selectAllMusicList()
  return [await files.readText(path(musicScoreId)), row!.gategoryTag]
}

const NEW = stamp('2024-05-01 08:00:00')
// Times are compared as text: '2024-05-01…' is greater than '2024-04-30…'. An empty or bare tag
// yields no time and counts as 2010, hence older. An equal time fetches nothing.
it.each([
  ['older', 'm1', stamp('2024-04-30 23:59:59'), ['new', NEW]],
  ['without a time', 'm1', '', ['new', NEW]],
  ['under the bare tag of the server', 'm1', '名曲', ['new', NEW]],
  ['as new', 'm1', NEW, ['old', NEW]],
  ['unknown to the server', 'unknown', '', ['old', '']],
])('a score that is %s', async (_case, id, tag, expected) => {
  expect(await update(id, tag)).toEqual(expected)
  expect(done).toEqual(['更新中..', '更新完成'])
})

it('keeps a score whose new picture did not come: the notes would stand beside the old one', async () => {
  await files.write('_doc/musicImg/m1.png', 'old')
  // Only the picture fails here. The stamp must stay behind as well, or the next update would take
  // the old score for current.
  hasPictures = false
  expect(await update('m1', '')).toEqual(['old', ''])
  expect(done).toEqual(['更新中..', '网络错误请重试'])
})

it.each([
  ['the server', () => (online = false)],
  ['the score store', () => (status = 0)],
])('says so when %s cannot be reached', async (_case, lose) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Called inside the test because `beforeEach` would set the flags back.
  lose()
  expect(await update('m1', '')).toEqual(['old', ''])
  expect(done).toEqual(['更新中..', '网络错误请重试'])
})
