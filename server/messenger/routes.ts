import type { FastifyInstance } from 'fastify'
import type { Store } from '../backend/store'
import type { Settings } from '../settings'

/** The page that stands for the messenger: who you are, what was shared, what is to be paid. */
export async function messengerRoutes(_server: FastifyInstance, _options: { store: Store; settings: Settings }) {}
