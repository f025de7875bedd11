import type { FastifyInstance } from 'fastify'
import type { Store } from '../backend/store'
import type { Settings } from '../settings'

export async function backendRoutes(_server: FastifyInstance, _options: { store: Store; settings: Settings }) {}
