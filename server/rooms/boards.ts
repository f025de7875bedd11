import type { FastifyInstance } from 'fastify'
import type { Around } from '../around'

/** The whiteboard service. Nobody joins a camp, and no room is made, without a board. */
export async function boardRoutes(server: FastifyInstance, { store }: Around) {
  server.post('/board/room', async () => {
    const { objectId: uuid } = store.create('_Board', { pages: [] })
    return { code: 200, msg: { room: { uuid } } }
  })
  server.post<{ Querystring: { uuid?: string } }>('/board/room/join', async ({ query: { uuid = '' } }) =>
    store.get('_Board', uuid) ? { code: 200, msg: { roomToken: `board-${uuid}` } } : { code: 404, msg: {} },
  )
}
