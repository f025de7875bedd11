/*
 * Checks the phone that tests get: what a test hands in wins, memory stands behind it, and other
 * calls reject by name or do nothing. The names imported from `@/phone` reach the phone that
 * `fakePhone` installed last, though they were imported before.
 */
import { dialogs, database, device, download, files, media, ownStore, request, storage } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { expect, it } from 'vitest'

it('takes what the test hands in and keeps the rest in memory', async () => {
  fakePhone({
    dialogs: { modal: async () => 'confirm' },
    request: async () => ({ status: 200, data: { results: [] } }),
    storage: { text: () => 'mine' },
  })
  expect(await dialogs.modal({ content: '?' })).toBe('confirm')
  expect(await request({ url: '/' })).toMatchObject({ status: 200 })

  storage.set('osName', 'ios')
  ownStore('theory').set('question', '[]')
  // Only `text` was handed in, so `get` still answers from memory: parts are merged method by
  // method.
  expect([storage.get('osName'), storage.text('osName'), ownStore('theory').get('question')]).toEqual([
    'ios',
    'mine',
    '[]',
  ])
  expect(device.info().system).toBe('Android')
})

it('starts every test with an empty phone', async () => {
  // The test above has set this key; a new `fakePhone()` brought new memory.
  expect(storage.get('osName')).toBeNull()
  expect(await database.isOpen({ name: 'tolvData', path: '_doc/tolvData.db' })).toBe(false)
})

// `download` doesn't throw: its rejection comes through `finished`.
it.each([
  ['request', () => request({ url: '/' })],
  ['download', () => download('/a', '_doc/a').finished],
  ['media.takePicture', () => media.takePicture()],
  ['dialogs.modal', () => dialogs.modal({ content: '?' })],
])('names %s when nobody handed it in', async (name, call) => {
  await expect(call()).rejects.toMatchObject({ code: 'missing', message: new RegExp(name) })
})

it('brings files, and shrugs at calls without an answer', async () => {
  dialogs.showLoading('…')
  await files.write('_doc/a.txt', 'la')
  dialogs.hideLoading()
  expect(await files.readText('_doc/a.txt')).toBe('la')
})
