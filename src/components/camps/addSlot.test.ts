// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { fakePhone } from '@/phone/fake'
import AddSlot from './AddSlot.vue'

// the build adds these styles to every widget; plain Node cannot read them
vi.mock('vant/es/popup/style/index', () => ({}))

it.each([
  ['nothing', [], '09:00'],
  ['the hour', ['16'], '16:00'],
  ['the hour, and back', ['16', '09'], '09:01'],
  ['the minutes, then the hour', [':30', '10'], '10:30'],
  ['the hour, then the minutes', ['10', ':30'], '10:30'],
  ['to the last hour, which has no 30, and back', ['20', ':30', '21', '20'], '20:30'],
])('a slot begins when the wheel says so: %s turned', async (_what, turns, start) => {
  fakePhone({ dialogs: { takeBack: () => () => {} } })
  const dialog = mount(AddSlot, { props: { title: '添加上课时间' }, attachTo: document.body })
  const columns = () => dialog.findAll('.van-picker-column')
  for (const turn of turns) {
    const column = columns()[turn.startsWith(':') ? 1 : 0]!
    const entry = column.findAll('li').find((one) => one.text() === turn.replace(':', ''))!
    await entry.trigger('click')
    for (let i = 0; i < 5; i++) await nextTick()
  }
  const shown = columns().map((column) => column.find('.van-picker-column__item--selected').text())
  // the first minute that can be turned to is the one after the preset
  expect([dialog.find('b').text(), shown.join(':')]).toEqual([start, turns.length ? start : '09:01'])
  await dialog
    .findAll('button')
    .find((button) => button.text() === '确认')!
    .trigger('click')
  expect(dialog.emitted('add')).toEqual([[start, []]])
  dialog.unmount()
})
