import { expect, it } from 'vitest'
import { testServer } from '../testServer'

const { server, signIn } = await testServer()

async function ask(phone: string, method: 'GET' | 'POST', url: string, payload?: object) {
  const login = phone && (await signIn(phone))
  const headers = { ...(login && { 'x-bmob-session-token': login }) }
  const answer = await server.inject({ method, url, headers, payload })
  return { status: answer.statusCode, data: answer.body && answer.headers['content-type'] ? answer.json() : undefined }
}
const [TEACHER, PUPIL] = ['13800000001', '13800000002']
const ROOM = { roomId: 'room000001' }
const marks = (phone: string) => ask(phone, 'GET', `/rooms/marks?roomId=${ROOM.roomId}`)
const mark = (phone: string, ...all: object[]) => ask(phone, 'POST', '/rooms/marks', { ...ROOM, all })
const lineOn = (page: string, points = [0.1, 0.2]) => ({ id: 'line', page, colour: '#c23a22', points, at: 0 })

it('keeps marks with the page, however its picture is turned, and shows them in the live room', async () => {
  const { src } = (await marks(TEACHER)).data.images[0]
  // its answer was lost
  for (let i = 0; i < 2; i++) expect(await mark(PUPIL, { stroke: lineOn(src) })).toMatchObject({ status: 204 })
  const { token } = (
    await ask(TEACHER, 'POST', '/agoraServer/getRtcTokenByUId', { channel: '13800000001001', uid: '1' })
  ).data
  const entry = { seat: 'a-seat-of-the-teacher', channel: '13800000001001', token, media: {}, method: 'show' }
  const { at: _at, ...stroke } = lineOn(src)
  expect((await ask(TEACHER, 'POST', '/rooms/enter', entry)).data).toMatchObject({ code: '0000', board: [stroke] })

  // while the room is open, both draw on one board
  await mark(PUPIL, { stroke: { ...lineOn(src), id: 'other' } })
  expect((await marks(TEACHER)).data.board).toHaveLength(2)
  await mark(PUPIL, { clear: `${src}/rotate,90` })
  expect((await marks(TEACHER)).data.board).toEqual([])
})

it('keeps a board from growing without end, also by lines without a point', async () => {
  const page = 'x'.repeat(2000)
  const lines = (from: number) =>
    Array.from({ length: 1000 }, (_, i) => ({ stroke: { ...lineOn(page, []), id: `${from + i}` } }))
  for (let from = 0; from < 3000; from += 1000) expect(await mark(PUPIL, ...lines(from))).toMatchObject({ status: 204 })
  const { board } = (await marks(TEACHER)).data
  expect(board.length).toBeLessThan(1500)
  expect(board.at(-1).id).toBe('2999')
  await mark(PUPIL, { clear: page })
  // everybody waits while one request is heard
  expect(await mark(PUPIL, ...lines(0), { clear: page })).toMatchObject({ status: 400 })
})

it('clears a thousand pages about as fast as it draws a thousand lines, since everybody waits', async () => {
  const page = '?'.repeat(1900)
  const timed = async (one: (i: number) => object) => {
    const begun = performance.now()
    expect(await mark(PUPIL, ...Array.from({ length: 1000 }, (_, i) => one(i)))).toMatchObject({ status: 204 })
    return performance.now() - begun
  }
  const drawing = await timed((i) => ({ stroke: { ...lineOn(page, []), id: `${i}` } }))
  const clearing = await timed((i) => ({ clear: `${page}${i}` }))
  expect(clearing).toBeLessThan(10 * drawing)
  expect((await marks(TEACHER)).data.board).toHaveLength(1000)
})

it('shows no room to who may not enter it', async () => {
  expect([(await marks('')).status, (await mark('', { clear: '' })).status]).toEqual([404, 404])
})
