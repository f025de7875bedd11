import type { FastifyInstance } from 'fastify'
import type { Around } from '../../around'

/** The check-in activity: sign-up, rules, presents, one check-in. */
export async function activityRoutes(_server: FastifyInstance, _around: Around) {}
