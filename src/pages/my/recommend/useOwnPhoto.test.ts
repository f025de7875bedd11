import { expect, it } from 'vitest'
import { fakePhone } from '@/phone/fake'
import { useOwnPhoto } from './useOwnPhoto'

const FRAME = { width: 300, height: 400 }
const PHOTO = { path: '_temp/photo.jpg', width: 3000, height: 2000, orientation: 'up' as const }

it('fills the frame with the middle of a photo, scales it within limits, and leaves it where it is', async () => {
  fakePhone({
    dialogs: { modal: async () => 'confirm' },
    media: { pickPictures: async () => [PHOTO.path], pictureInfo: async () => PHOTO },
    files: { address: async (path) => path },
  })
  const { choose, place, mapScale, setScale } = useOwnPhoto(FRAME)
  expect(await choose()).toBe(true)
  expect(place.value).toEqual({ left: -150, top: 0, width: 600, height: 400 })
  const shown = [0, 0.2, 1.2000000000000002, 5, 5.2].map((value) => (setScale(value), mapScale.value))
  expect(shown).toEqual(['20%', '20%', '120%', '500%', '500%'])
  expect(place.value).toMatchObject({ left: -150, top: 0, width: 3000 })
})

it.each([
  ['the question is declined', 'cancel', async () => [PHOTO.path]],
  ['none is picked', 'confirm', () => Promise.reject(new Error('cancelled'))],
] as const)('changes nothing when %s', async (_, answer, pickPictures) => {
  const dialogs = { modal: async () => answer }
  fakePhone({ dialogs, media: { pickPictures } })
  const { choose, chooiseImg } = useOwnPhoto(FRAME)
  expect(await choose()).toBe(false)
  expect(chooiseImg.value.path).toBe('')
})
