import type { FastifyInstance } from 'fastify'
import type { Around } from '../../rights/around'

const APP = '/hybrid/html/pages/musicTheory/index.html'

/** Shared addresses of the theory app, and the screens that they mean. */
const SCREENS = {
  '/lumetra/dayTrain/dayPaperList': '/dayTrain/dayPaperList',
  '/lumetra/dayTrain/dayCompare': '/dayTrain/dayCompare',
  '/musicTheory/trainMenu': '/train',
}

export async function theoryRoutes(server: FastifyInstance, _around: Around) {
  for (const [address, screen] of Object.entries(SCREENS))
    server.get(address, async ({ query }, reply) => {
      const search = new URLSearchParams(query as Record<string, string>).toString()
      return reply.redirect(`${APP}#${screen}${search && `?${search}`}`)
    })
}
