import type { FastifyInstance } from 'fastify'
import type { Around } from '../around'

/** Live rooms: tokens, whiteboards, the room page and what passes between those in a room. */
export async function roomRoutes(_server: FastifyInstance, _around: Around) {}
