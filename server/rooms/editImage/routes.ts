import type { FastifyInstance } from 'fastify'
import { builtPage } from '../../ground/built'
import type { Around } from '../../rights/around'

/** A pen over the scores of a room, and turning their pages. */
export async function editImageRoutes(server: FastifyInstance, { settings }: Around) {
  server.get('/onlineEditImage', builtPage(settings, 'room.html'))
  server.get('/onlineEditImage/train', builtPage(settings, 'room.html'))
}
