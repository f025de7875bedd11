// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import PaginationPosition from './PaginationPosition.vue'
import SlotTable from './SlotTable.vue'

// Each row ends with the buttons expected, by their text, and the event and page that each tells.
// On page 3 of 3 the upper bar offers page 1 and page 2; without any pages there is no button.
it.each([
  ['top', 1, 3, {}],
  ['bottom', 3, 3, {}],
  ['bottom', 0, 0, {}],
  ['top', 3, 3, { 返回首页: ['home', 1], 上一页: ['prev', 2] }],
  ['bottom', 1, 3, { 下一页: ['next', 2], 到达底页: ['end', 3] }],
] as const)('the %s page bar on page %i of %i', async (position, current, total, ways) => {
  const bar = mount(PaginationPosition, { props: { position, current, total } })
  const buttons = bar.findAll('button')
  for (const button of buttons) await button.trigger('click')
  // The native clicks bubble up to the bar and are recorded as well, so they are left out.
  const told = Object.entries(bar.emitted()).filter(([event]) => event !== 'click')
  // Events are listed in the order they first came, which is the order of the clicks: the first
  // belongs to the first button.
  expect(Object.fromEntries(told.map(([event, [page]], i) => [buttons[i]!.text(), [event, ...(page as [])]]))).toEqual(
    ways,
  )
})

it('start times are read, chosen or taken away, by what the page listens to', async () => {
  // Both slots have the same time, so the chosen one can't be told by its text.
  const slots = ['09:00', '09:00'].map((lessonStartTime) => ({ lessonStartTime }))
  const heard: unknown[] = []
  const table = mount(SlotTable, { props: { slots } })
  // Without a listener the times are only read.
  expect(table.findAll('button')).toHaveLength(0)

  await table.setProps({ chosen: slots[1], onPick: (slot: unknown) => heard.push(['pick', slot]) })
  expect(table.findAll('button').map((one) => one.attributes('aria-pressed'))).toEqual(['false', 'true'])
  await table.findAll('button')[0]!.trigger('click')
  // `onPick` is still set, yet the next click tells only the removal.
  await table.setProps({ onRemove: (slot: unknown) => heard.push(['remove', slot]) })
  await table.findAll('button')[1]!.trigger('click')
  expect(heard).toEqual([
    ['pick', slots[0]],
    ['remove', slots[1]],
  ])
})
