import type { FastifyInstance } from 'fastify'
import type { Around } from '../../around'

/** Shared addresses of the theory app. */
export async function theoryRoutes(_server: FastifyInstance, _around: Around) {}
