import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type Plugins, storage, type VideoRoom } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { useAppStore } from '@/store'
import { type EnteredRoom, useEntry } from './useEntry'

vi.mock('@/services/camps', () => ({ getMusicRoomAuthority: async () => true }))

const calls: [string, object][] = []
const told: string[] = []
type Callback = (answer: { index: string }) => void
let inside: Callback | undefined
const method = (name: string) => async (params: object, callback?: Callback) => {
  calls.push([name, params])
  inside = callback
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())
/** Until the next entry may begin. */
async function over(...entries: Promise<void>[]) {
  await vi.advanceTimersByTimeAsync(1000)
  await Promise.all(entries)
}

beforeEach(() => {
  setActivePinia(createPinia())
  calls.length = told.length = 0
  const room = Object.fromEntries(
    ['show', 'showOnetoN', 'showRecordVideo', 'showMore'].map((name) => [name, method(name)]),
  )
  fakePhone({
    dialogs: { modal: async () => 'confirm', toast: (text) => void told.push(text) },
    plugins: { create: (async () => room as unknown as VideoRoom) as Plugins['create'] },
    request: async ({ url }) => ({
      status: 200,
      data: url.includes('/room/join') ? { code: 200, msg: { roomToken: 'board' } } : { code: '0000', token: 'token' },
    }),
  })
  storage.set('resourceList', { packageVer: '146', resourceList: [] })
  useAppStore().musicRoomUser = { objectId: 'me', nickName: '小雨', unionId: '', avatarUrl: '', phone: '' }
})

const room = (kind: EnteredRoom = {}): EnteredRoom => ({
  objectId: 'room',
  code: '13800000001001',
  boardRoomUUID: 'board',
  userInfo: { objectId: 'owner' },
  ...kind,
})

it.each([
  [{}, 'show', { language: 'chinese' }],
  [{ type: 'record', number: 1 }, 'showRecordVideo', { language: 'chinese', nickName: '小雨', isVisitor: 'user' }],
  [{ type: 'multi', number: 3 }, 'showOnetoN', { nickName: '小雨', isVisitor: 'user' }],
  [{ type: 'multi', number: 11, isVisitor: true }, 'showMore', { nickName: '小雨', isVisitor: 'isVisitor' }],
] as const)('%j opens by %s', async (kind, name, told) => {
  await over(useEntry()(room(kind)))
  const [[called, { uid, appId: _appId, ...params }]] = calls as unknown as [[string, Record<string, unknown>]]
  expect(called).toBe(name)
  expect(Number(uid)).toBeLessThan(10_000)
  const shared = { channel: '13800000001001', token: 'token', boardRoomUUID: 'board', roomObjectId: 'room' }
  expect(params).toEqual({ ...shared, buildVersion: '146', bmobUserId: 'me', ...told })
})

it('enters once, however often the button is tapped', async () => {
  const enter = useEntry()
  await over(enter(room()), enter(room()))
  expect([calls.length, told]).toEqual([1, []])
  inside!({ index: '0' })
  expect(told).toEqual(['进入白板房间成功'])
  await over(enter(room()))
  expect(calls).toHaveLength(2)
})

it('says so when the app has no resources yet', async () => {
  storage.remove('resourceList')
  await over(useEntry()(room()))
  expect([calls, told]).toEqual([[], ['进入白板房间失败']])
})
