import { expect, it } from 'vitest'
import { testStore } from '../testStore'
import { campPage } from './camp'

const { store } = testStore()

it('names the camp of a scanned code with its number, unless nobody can join it here', () => {
  const camp = { name: '晨光营', status: 'valid', campNo: 3025300 }
  const { objectId } = store.create('musicCamp', camp as never)
  store.create('musicCamp', { ...camp, campNo: 3025301, appType: 'music-assistant' } as never)
  for (const text of ['晨光营', '3025300', '加入训练营']) expect(campPage(store, '3025300')).toContain(text)
  store.update('musicCamp', objectId, { status: 'delete' })
  expect(['3025300', '3025301', '', 'x'].map((campNo) => campPage(store, campNo))).toEqual(Array(4).fill(undefined))
})
