import type { FastifyInstance } from 'fastify'
import { strToU8, zipSync } from 'fflate'
import { builtInMusicJSON, pieceOf } from '../../src/data/catalogue'
import { demoScoreConfig } from '../../src/data/catalogue/demoScores'
import { builtInHandPosition } from '../../src/data/handPosition'
import { placeOf } from '../ground/limits'
import { originOf } from '../ground/origin'
import type { Around } from '../rights/around'
import { encipher } from './cipher'
import { INSTRUMENTS } from './instruments'
import { ScoreStore } from './store'
import { versionFile } from './version'

const LISTS: Record<string, unknown> = { ...builtInMusicJSON, demoScoreConfig }

type File = { Params: { name: string } }

/** Everything below the score store's base: scores, catalogues and fingering charts. */
export async function scoreRoutes(server: FastifyInstance, { store, settings }: Pick<Around, 'store' | 'settings'>) {
  const isNamed = (id: string) => !!pieceOf(id) || store.all('musicScore', { musicScoreId: id }).length > 0
  const scores = new ScoreStore(settings.dataDir, isNamed)
  server.addHook('onListen', () => void scores.engraver.start())
  server.addHook('onClose', () => scores.engraver.close())

  server.get<File>('/scores/cloudMusicXML/:name.d', async ({ params, ip }, reply) => {
    const score = await scores.score(params.name, placeOf(ip))
    if (!score) return reply.code(404).send()
    return reply.type('text/plain').send(encipher(score.toString(), settings.scoreKey, settings.scoreIv))
  })
  server.get<File>('/scores/cloudMusicXML/:name.png', async ({ params, ip }, reply) => {
    const page = await scores.page(params.name, placeOf(ip))
    return page ? reply.type('image/png').send(page) : reply.code(404).send()
  })

  server.get('/scores/musicJSON/version.json', async (request) =>
    versionFile(originOf(request, settings), settings.resourcePackage),
  )
  server.get<File>('/scores/musicJSON/:name.json', async ({ params: { name } }, reply) => {
    return Object.hasOwn(LISTS, name) ? LISTS[name] : reply.code(404).send()
  })
  server.get<File>('/scores/musicHP/:name.zip', async ({ params: { name } }, reply) => {
    const instrument = name.replace(/HP$/, '')
    if (name === instrument || !Object.hasOwn(INSTRUMENTS, instrument)) return reply.code(404).send()
    const chart = strToU8(JSON.stringify(builtInHandPosition[instrument] ?? {}))
    return reply.type('application/zip').send(Buffer.from(zipSync({ [`${name}/${name}.json`]: chart })))
  })
}
