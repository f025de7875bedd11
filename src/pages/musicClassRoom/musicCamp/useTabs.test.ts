import { nextTick } from 'vue'
import { expect, it } from 'vitest'
import { useTabs } from './useTabs'

it('loads a tab when it is opened, and again only after the dashboard was', async () => {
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
  await open('record')
  expect(asked).toEqual(['schedule', 'record'])
  await load()
  await open('schedule')
  expect(asked).toEqual(['schedule', 'record', 'record', 'schedule'])
})
