import { expect, it } from 'vitest'
import { fakePhone } from '@/phone/fake'
import { useOwnPhoto } from './useOwnPhoto'

const PHOTO = { path: '_temp/photo.jpg', width: 3000, height: 4000, orientation: 'up' as const }

it('shows a photo in its own pixels, scales it within limits, and leaves it where it is', async () => {
  fakePhone({
    device: { info: () => ({ pixelRatio: 3 }) as never },
    dialogs: { modal: async () => 'confirm' },
    media: { pickPictures: async () => [PHOTO.path], pictureInfo: async () => PHOTO },
    files: { address: async (path) => path },
  })
  const { choose, place, mapScale, setScale } = useOwnPhoto()
  expect(await choose()).toBe(true)
  expect(place.value).toEqual({ left: 0, top: 0, width: 1000, height: 4000 / 3 })
  const shown = [0, 0.2, 1.2000000000000002, 5, 5.2].map((value) => (setScale(value), mapScale.value))
  expect(shown).toEqual(['20%', '20%', '120%', '500%', '500%'])
  expect(place.value).toMatchObject({ left: 0, top: 0, width: 5000 })
})

it.each([
  ['the question is declined', 'cancel', async () => [PHOTO.path]],
  ['none is picked', 'confirm', () => Promise.reject(new Error('cancelled'))],
] as const)('changes nothing when %s', async (_, answer, pickPictures) => {
  const dialogs = { modal: async () => answer }
  fakePhone({ device: { info: () => ({ pixelRatio: 3 }) as never }, dialogs, media: { pickPictures } })
  const { choose, chooiseImg } = useOwnPhoto()
  expect(await choose()).toBe(false)
  expect(chooiseImg.value.path).toBe('')
})
