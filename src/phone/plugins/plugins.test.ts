import { createCipheriv } from 'node:crypto'
import { describe, expect, it } from 'vitest'
import { memoryFiles } from '../files/memory'
import { pluginsFor } from './plugins'

const settings = { scoreKey: 'abcdefgh', scoreIv: '12345678' } as Parameters<typeof pluginsFor>[2]
const { files } = memoryFiles()
const plugins = pluginsFor({} as Parameters<typeof pluginsFor>[0], files, settings)

/** One DES key three times is plain DES. */
function encipher(text: string, key = settings.scoreKey) {
  const des = createCipheriv('des-ede3-cbc', key.repeat(3), settings.scoreIv)
  return des.update(text, 'utf8', 'base64') + des.final('base64')
}

describe('score cipher', () => {
  it.each([
    ['empty', ''],
    ['a whole block', '12345678'],
    ['Chinese and symbols', '{"name":"茉莉花 ♯♭ 🎻"}'],
    ['a long score', JSON.stringify(Array.from({ length: 5000 }, (_, tick) => ({ tick })))],
  ])('gives back %s', async (_case, text) => {
    const cipher = await plugins.create('tolvCryptor')
    const secret = encipher(text)
    void cipher.connectDecodeSte(secret.slice(0, 10))
    void cipher.connectDecodeSte(secret.slice(10))
    expect(await cipher.decode()).toBe(text)
    expect(await cipher.decryptUseDESandKey(encipher(text, 'otherkey'), 'otherkey')).toBe(text)
  })

  it('refuses what another key enciphered, and starts afresh', async () => {
    const cipher = await plugins.create('tolvCryptor')
    void cipher.connectDecodeSte(encipher('a score', 'otherkey'))
    await expect(cipher.decode()).rejects.toMatchObject({ code: 'failed' })
    void cipher.connectDecodeSte(encipher('a score'))
    expect(await cipher.decode()).toBe('a score')
  })
})

describe('text files', () => {
  it('writes in pieces, and only into the open file', async () => {
    const texts = await plugins.create('tolvSoundfontWriteRead')
    await files.write('_doc/dump.txt', 'old')
    void texts.openFile('/_doc/dump.txt')
    expect(await texts.writeText('/_doc/dump.txt', '一')).toBe(true)
    expect(await texts.writeText('/_doc/other.txt', 'x')).toBe(false)
    expect(await texts.writeText('/_doc/dump.txt', '二')).toBe(true)
    await texts.closeFile()
    expect(JSON.parse(await texts.readAsText('/_doc/dump.txt'))).toEqual({ strText: '一二' })
    expect(await texts.writeText('/_doc/dump.txt', '三')).toBe(false)
  })

  it('says whether a whole text was written, and reads enciphered ones', async () => {
    const texts = await plugins.create('tolvSoundfontWriteRead')
    expect(await texts.writeTextstrText2Write('_doc/score.d', encipher('{}'))).toBe(true)
    expect(await texts.readDecodeAsText('_doc/score.d')).toBe('{}')
    expect(await texts.writeTextstrText2Write('_www/score.d', '{}')).toBe(false)
    await expect(texts.readAsText('_doc/nothing')).rejects.toMatchObject({ code: 'missing' })
  })
})

it('makes what the app registered, and nothing unknown', async () => {
  await expect(plugins.create('tolvResourceBundle')).rejects.toMatchObject({ code: 'missing' })
  plugins.register('tolvResourceBundle', () => ({ ResourceBundle: async (folder) => folder }))
  expect(await (await plugins.create('tolvResourceBundle')).ResourceBundle('_doc/')).toBe('_doc/')
})
