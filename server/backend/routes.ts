import type { FastifyError, FastifyInstance, FastifyRequest } from 'fastify'
import type { Settings } from '../settings'
import { readQuery } from './readQuery'
import { Refusal } from './refusal'
import type { Store } from './store'
import { tableName } from './tables'
import { localText } from './time'
import { createUsers, type Users } from './users'
import { isFields } from './values'
import { writeBatch, writeRow } from './write'

/** The table service, below the proxy's address and below the hosted service's own. */
export async function backendRoutes(
  server: FastifyInstance,
  { store, settings }: { store: Store; settings: Settings },
) {
  const users = createUsers(store, settings)
  for (const prefix of ['/tolvProxy', '/1']) await server.register(tableService, { prefix, store, users })
}

type Texts = Record<string, string | undefined>
interface Table {
  Params: { table: string; id?: string }
  Querystring: Texts
}
interface Code {
  Params: { code: string }
}

async function tableService(server: FastifyInstance, { store, users }: { store: Store; users: Users }) {
  speakRefusals(server)
  const token = ({ headers }: FastifyRequest) => headers['x-bmob-session-token']
  const write = (request: FastifyRequest<Table>) => {
    const { method, params, body } = request
    return writeRow(store, users, { method, ...params, body, token: token(request) })
  }

  server.get<Table>('/classes/:table', async ({ params, query }) =>
    store.search(tableName(params.table), readQuery(query)),
  )
  server.get<Table>('/classes/:table/:id', async ({ params: { table, id = '' }, query }) => {
    const row = store.get(tableName(table), id, readQuery(query))
    if (!row) throw new Refusal(101, `no ${table} ${id}`)
    return row
  })
  server.post<Table>('/classes/:table', async (request, reply) => reply.code(201).send(await write(request)))
  server.put<Table>('/classes/:table/:id', async (request) => write(request))
  server.delete<Table>('/classes/:table/:id', async (request) => write(request))
  server.post('/batch', async (request) => writeBatch(store, users, request.body, token(request)))

  server.get('/timestamp', async () => {
    const now = new Date()
    return { timestamp: Math.floor(now.getTime() / 1000), datetime: localText(now) }
  })

  server.get('/login', async ({ query }) => users.signIn(query))
  server.post('/login', async ({ body }) => users.signIn(body))
  server.post('/users', async ({ body }, reply) => {
    const user = await users.signUp(body)
    if (!isFields(body) || !('password' in body)) return user
    const { objectId, createdAt, sessionToken } = user
    return reply.code(201).send({ objectId, createdAt, sessionToken })
  })
  server.post('/requestSmsCode', async ({ body }) => users.sendCode(body))
  server.post<Code>('/verifySmsCode/:code', async ({ body, params }) => users.checkCode(body, params.code))
  server.put<Code>('/resetPasswordBySmsCode/:code', async ({ body, params }) => users.resetPassword(body, params.code))
}

function speakRefusals(server: FastifyInstance) {
  // calls without a body name its type all the same
  server.addContentTypeParser('application/json', { parseAs: 'string' }, (_request, body, done) => {
    try {
      done(null, body ? JSON.parse(String(body)) : undefined)
    } catch {
      done(new Refusal(107, 'no JSON'))
    }
  })
  server.setErrorHandler<FastifyError | Refusal>((error, _request, reply) => {
    if (error instanceof Refusal)
      return reply.code(error.code === 101 ? 404 : 400).send({ code: error.code, error: error.message })
    const { statusCode = 500, message } = error
    if (statusCode >= 500) console.error(error)
    return reply.code(statusCode).send({ code: 1, error: message })
  })
}
