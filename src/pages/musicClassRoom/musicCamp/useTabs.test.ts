import { nextTick } from 'vue'
import { expect, it } from 'vitest'
import { useTabs } from './useTabs'

it('loads the open tab alone, and anew whenever it is opened', async () => {
  const asked: string[] = []
  const lists = { schedule: () => asked.push('schedule'), record: () => asked.push('record') }
  const { current, opened, load } = useTabs('schedule', lists)
  async function open(tab: keyof typeof lists) {
    current.value = tab
    await nextTick()
  }
  await load()
  expect([asked, [...opened]]).toEqual([['schedule'], ['schedule']])
  await open('record')
  await open('schedule')
  expect(asked).toEqual(['schedule', 'record', 'schedule'])
  await load()
  expect([asked.slice(3), [...opened]]).toEqual([['schedule'], ['schedule', 'record']])
})
