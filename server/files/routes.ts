import { randomBytes } from 'node:crypto'
import { join } from 'node:path'
import multipart, { type MultipartFile } from '@fastify/multipart'
import type { FastifyInstance, FastifyRequest } from 'fastify'
import { HOUR } from '../../src/data/durations'
import { limitOf, placeOf } from '../ground/limits'
import { originOf } from '../ground/origin'
import { Refusal } from '../ground/refusal'
import { ownSecret } from '../ground/secret'
import { mediaFolder } from '../ground/settings'
import type { Around } from '../rights/around'
import { bytesOfUsers } from '../rights/shares'
import { mediaRoutes } from './media'
import { isPlainName } from './names'
import { createSigning, newFolder, type UploadForm } from './signing'
import { save } from './store'

const MB = 1024 * 1024
const USERS = { largest: 1024 * MB, bytes: bytesOfUsers }
/** All at one address together. */
const GUESTS = { largest: 10 * MB, bytes: limitOf(200 * MB, HOUR) }

/** The makers' file service and the media store behind it. */
export async function fileRoutes(
  server: FastifyInstance,
  { settings, takeFrom }: Pick<Around, 'settings' | 'takeFrom'>,
) {
  const folder = mediaFolder(settings)
  const signing = createSigning(ownSecret(settings.dataDir, 'media'))
  const addressOf = (request: FastifyRequest, key: string) =>
    `${originOf(request, settings)}/media/${key.split('/').map(encodeURIComponent).join('/')}`

  /** `who` is nobody for guests. Whoever has a permission for a file may use it many times. */
  function keep(request: FastifyRequest, upload: MultipartFile, path: string, who: string) {
    const { largest, bytes } = who ? USERS : GUESTS
    const sender = who || placeOf(request.ip)
    return save(upload, path, largest, (size) => bytes.take(sender, size, 'too much from one sender'))
  }

  // how large a file may be depends on who sends it
  await server.register(multipart, { limits: { fileSize: Infinity, fieldSize: 64 * 1024, fields: 20, files: 1 } })
  await server.register(mediaRoutes, { folder, signing })

  async function saveUpload(request: FastifyRequest): Promise<string> {
    const who = takeFrom(request)
    const upload = await fileOf(request, 'image')
    if (!isPlainName(upload.filename)) throw new Refusal(107, 'not a file name')
    const key = newFolder() + upload.filename
    await keep(request, upload, join(folder, key), who)
    return addressOf(request, key)
  }
  server.post('/tolvFileProxy/ali_file', async (request) => ({ url: await saveUpload(request) }))
  server.post('/tolvFileProxy/pic_upload_app', async (request) => saveUpload(request))

  // it holds a phone's whole database: kept for whoever has the server's disk, never served
  server.post('/tolvFileProxy/ali_file_sqlite', async (request) => {
    const who = takeFrom(request)
    const upload = await fileOf(request, 'image')
    const name = `${randomBytes(12).toString('hex')}.zip`
    await keep(request, upload, join(settings.dataDir, 'diagnostics', name), who)
    return { url: `${originOf(request, settings)}/diagnostics/${name}` }
  })

  server.get('/tolvFileProxy/policy', async (request) => ({
    ...signing.newPolicy(takeFrom(request)),
    host: `${originOf(request, settings)}/media`,
  }))
  server.post('/media', async (request, reply) => {
    const upload = await fileOf(request, 'file')
    const form = fieldsOf(upload)
    const who = signing.senderOf(form)
    if (who === undefined) return reply.code(403).send()
    await keep(request, upload, join(folder, form.key!), who)
    return reply.send()
  })

  server.get<{ Querystring: { url?: string } }>('/tolvFileProxy/getOssSafeUrlByUrl', async (request) => {
    try {
      const address = new URL(request.query.url ?? '', originOf(request, settings))
      const [, key = ''] = /^\/media\/(.+)$/.exec(address.pathname) ?? []
      if (key) return signing.signAddress(address, decodeURIComponent(key))
    } catch {
      // no address at all
    }
    throw new Refusal(107, 'not an address of the media store')
  })
}

async function fileOf(request: FastifyRequest, field: string): Promise<MultipartFile> {
  const upload = await request.file()
  if (upload?.fieldname !== field) throw new Refusal(107, `no file "${field}"`)
  return upload
}

/** The form's fields that came before the file. */
function fieldsOf({ fields }: MultipartFile): UploadForm {
  const texts = Object.values(fields).flatMap((part) =>
    part && !Array.isArray(part) && part.type === 'field' ? [[part.fieldname, String(part.value)]] : [],
  )
  return Object.fromEntries(texts)
}
