import type { FastifyInstance } from 'fastify'
import type { Around } from '../around'

/** For the staff: every table, and what a developer wants to look at. */
export async function deskRoutes(_server: FastifyInstance, _around: Around) {}
