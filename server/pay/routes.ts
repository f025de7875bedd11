import type { FastifyInstance } from 'fastify'
import type { Around } from '../around'

/** Lesson orders: made, paid through the messenger, settled. */
export async function payRoutes(_server: FastifyInstance, _around: Around) {}
