import type { FastifyInstance } from 'fastify'
import type { Around } from '../../around'

/** Relations, bands and referrals are accepted here. */
export async function invitationRoutes(_server: FastifyInstance, _around: Around) {}
