import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { testServer } from '../testServer'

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
