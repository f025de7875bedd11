// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { fakePhone } from '@/phone/fake'
import WheelSheet from './WheelSheet.vue'

// the build adds these styles to every widget; plain Node cannot read them
vi.mock('vant/es/popup/style/index', () => ({}))

it.each([
  ['09:00', '09:00'],
  ['16:30', '16:30'],
  [undefined, '09:01'],
])('a wheel from 09:01 that was opened at %s and not turned answers %s', async (modelValue, time) => {
  fakePhone({ dialogs: { takeBack: () => () => {} } })
  const props = { label: '上课时间', from: '09:01', to: '21:01', modelValue, shown: true }
  const sheet = mount(WheelSheet, { props, attachTo: document.body })
  await sheet.find('.van-picker__confirm').trigger('click')
  expect(sheet.emitted('update:modelValue')?.[0]?.[0] ?? modelValue).toBe(time)
  sheet.unmount()
})
