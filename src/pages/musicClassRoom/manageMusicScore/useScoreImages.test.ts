import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import type { ScoreImage } from '@/data/backend'
import type { RequestOptions } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { useScoreImages } from './useScoreImages'

const image = (name: string): ScoreImage => ({
  src: `${name}?x-oss-process=image/auto-orient,1`,
  width: 800,
  height: 600,
})
const pickPictures = vi.fn(async () => ['_temp/new.jpg'])
let stored: ScoreImage[]
let isBroken = false
const written: RequestOptions[] = []

beforeEach(() => {
  setActivePinia(createPinia())
  vi.spyOn(console, 'error').mockImplementation(() => {})
  isBroken = false
  written.length = 0
  fakePhone({
    dialogs: { toast() {} },
    media: { pickPictures, pictureInfo: async (path) => ({ path, width: 600, height: 900, orientation: 'up' }) },
    upload: () => ({ finished: Promise.resolve({ status: 200, text: 'https://media.example/new.jpg' }), abort() {} }),
    request: async (options) => {
      if (options.method !== 'GET') written.push(options)
      return isBroken
        ? { status: 500, data: {} }
        : { status: 200, data: { objectId: 'room', scoreList: stored, updatedAt: 'now' } }
    },
  })
})

async function opened(names: string[]) {
  stored = names.map(image)
  const scores = useScoreImages(() => ({ id: 'room', isCamp: false }))
  await scores.load()
  return scores
}

it('turns a picture by quarters, until it stands as before', async () => {
  const { images, rotate } = await opened(['a'])
  const seen = [90, 180, 270].map((angle) => {
    rotate(0)
    expect(images.value[0]!.src).toBe(`${image('a').src}/rotate,${angle}`)
    return [images.value[0]!.width, images.value[0]!.height]
  })
  expect(seen).toEqual([
    [600, 800],
    [800, 600],
    [600, 800],
  ])
  rotate(0)
  expect(images.value[0]).toEqual(image('a'))
})

it('turns a picture whose address is an older one', async () => {
  const { images, rotate, load } = await opened([])
  stored = [{ ...image('a'), src: 'a' }]
  await load()
  rotate(0)
  expect(images.value[0]!.src).toBe(`${image('a').src}/rotate,90`)
})

it('offers only as many new pictures as there is room for', async () => {
  const { images, add, hasPlace } = await opened(Array.from({ length: 47 }, (_, i) => `${i}`))
  await add('album')
  expect(pickPictures).toHaveBeenLastCalledWith({ from: ['album'], count: 3 })
  expect(images.value.at(-1)).toEqual({
    src: 'https://media.example/new.jpg?x-oss-process=image/auto-orient,1',
    width: 600,
    height: 900,
  })
  expect(hasPlace.value).toBe(true)
})

it('moves a picture with its neighbours, at the ends nowhere', async () => {
  const { images, move, isChanged } = await opened(['a', 'b', 'c'])
  expect(move(0, -1)).toBe(0)
  expect(isChanged.value).toBe(true)
  expect(move(0, 1)).toBe(1)
  expect(images.value.map(({ src }) => src[0])).toEqual(['b', 'a', 'c'])
})

it('keeps its hands off a list that it could not read', async () => {
  isBroken = true
  const { hasPlace, isKnown } = await opened(['a'])
  expect([isKnown.value, hasPlace.value]).toEqual([false, false])
})

it('keeps the changes when saving fails', async () => {
  const { rename, save, isChanged, images } = await opened(['a'])
  rename(0, '序曲')
  isBroken = true
  expect([await save(), isChanged.value, images.value[0]!.scoreRename]).toEqual([false, true, '序曲'])
  isBroken = false
  await expect.poll(save).toBe(true)
  expect(isChanged.value).toBe(false)
  expect(written.at(-1)!.data).toEqual({ scoreList: [{ ...image('a'), scoreRename: '序曲' }] })
})
