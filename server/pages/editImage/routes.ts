import type { FastifyInstance } from 'fastify'
import type { Around } from '../../around'

/** A pen over one score image of a room. */
export async function editImageRoutes(_server: FastifyInstance, _around: Around) {}
