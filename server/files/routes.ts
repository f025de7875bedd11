import type { FastifyInstance } from 'fastify'
import type { Settings } from '../settings'

export async function fileRoutes(_server: FastifyInstance, _options: { settings: Settings }) {}
