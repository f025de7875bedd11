import { expect, it, vi } from 'vitest'
import { files, type PageParams, type Plugins } from '@/phone'
import { phoneError } from '@/phone/error'
import { fakePhone } from '@/phone/fake'
import { memoryFiles } from '@/phone/files/memory'
import { textFiles } from '@/phone/plugins/textFiles'
import { readScore } from './scoreFile'

const path = '_documents/cloudMusicXML/Flute-1.d'
const piece = { musicId: 'Flute-1', musicScorePath: path } as PageParams
const score = '{"score":{"version":"20201020"}}'

/** A phone that deciphers by taking the word "enciphered" off. */
function phone(decipher = async (text: string) => text.replace('enciphered', '')) {
  const memory = memoryFiles()
  const create = (async () => textFiles(memory.files, decipher)) as unknown as Plugins['create']
  const download = vi.fn((_url: string, target: string) => ({
    finished: files.write(target, `enciphered${score}`).then(() => ({ status: 200 })),
    abort() {},
  }))
  fakePhone({ ...memory, plugins: { create }, download })
  return download
}

it('fetches a score again that a sign-in page has taken the place of', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const download = phone()
  await files.write(path, '<html>Welcome to our café</html>')
  expect(await readScore(piece)).toEqual(JSON.parse(score))
  expect(download.mock.lastCall![0]).toMatch(/\/cloudMusicXML\/Flute-1\.d$/)
  expect(await files.readText(path)).toBe(`enciphered${score}`)
})

it.each([
  ['the decipherer did not load', new TypeError('Failed to fetch dynamically imported module')],
  ['the phone has lost the file', phoneError('missing')],
])('keeps a good score when %s', async (_case, error) => {
  const download = phone(() => Promise.reject(error))
  await files.write(path, `enciphered${score}`)
  await expect(readScore(piece)).rejects.toBe(error)
  expect(download).not.toHaveBeenCalled()
  expect(await files.readText(path)).toBe(`enciphered${score}`)
})
