import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { testServer } from '../testServer'
import { ScoreStore } from './store'

const { server, dataDir, store } = await testServer()

it('keeps the scores that a catalogue or an album names, and not whatever else is asked for', async () => {
  const album = store.all('musicScore').find(({ musicScoreId }) => musicScoreId.includes('album'))!.musicScoreId
  for (const id of ['Flute-sy-1-1-1', album, 'Flute-sy-1-1-1-x', 'Flute-album-99999'])
    expect((await server.inject(`/scores/cloudMusicXML/${id}.d`)).statusCode).toBe(200)
  const folder = join(dataDir, 'scores')
  const kept = existsSync(folder) ? readdirSync(folder, { recursive: true, encoding: 'utf8' }) : []
  const names = kept.filter((file) => file.endsWith('.json')).map((file) => file.replace(/.*[/\\]|\.json$/g, ''))
  expect(names.sort()).toEqual([album, 'Flute-sy-1-1-1'].sort())
})

it('draws a page once for a whole class that asks for it at the same moment', async () => {
  const scores = new ScoreStore(dataDir)
  const [first, ...others] = await Promise.all(['one', 'two', 'three'].map((who) => scores.page('Flute-sy-1-1-2', who)))
  expect(first!.subarray(1, 4).toString()).toBe('PNG')
  for (const page of others) expect(page).toBe(first)
})

it('draws a page that somebody wants at once, though it is the last of many for somebody else', async () => {
  const scores = new ScoreStore(dataDir)
  const pages = [1, 2, 3, 4, 5, 6].map((i) => `Flute-sy-1-2-${i}`)
  const drawn: string[] = []
  const ask = async (page: string, who: string) => void (await scores.page(page, who), drawn.push(page))
  const many = pages.map((page) => ask(page, 'many'))
  await ask(pages.at(-1)!, 'one')
  expect(drawn.length).toBeLessThan(pages.length / 2)
  await Promise.all(many)
})
