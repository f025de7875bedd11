import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { BASIC_TRAIN } from '@/data/basicTrain'
import { fakePhone } from '@/phone/fake'
import { getBasicTrain } from './basicTrain'

beforeEach(() => setActivePinia(createPinia()))

it('asks for the level anew each time', async () => {
  const request = vi.fn(async (_order: { url: string }) => ({ status: 200, data: BASIC_TRAIN }))
  fakePhone({ request })
  expect(await getBasicTrain('middle')).toMatchObject({ code: '0000', data: { title: '长号中级' } })
  expect(await getBasicTrain('toString')).toMatchObject({ code: '0001' })
  const versions = request.mock.calls.map(([{ url }]) => /brassBasicTrain1\.json\?ver=(\d{6})$/.exec(url)?.[1])
  expect(new Set(versions).size).toBe(2)
  expect(versions).not.toContain(undefined)
})

it('answers when the host does not', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  fakePhone({ request: async () => ({ status: 404, data: '' }) })
  expect(await getBasicTrain('primary')).toMatchObject({ code: '0001' })
  fakePhone({ request: () => Promise.reject(new Error('offline')) })
  expect(await getBasicTrain('primary')).toMatchObject({ code: '0002' })
})
