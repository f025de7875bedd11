// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import CampCoursePayOrder from './CampCoursePayOrder.vue'

const results = [
  { objectId: '1', updatedAt: '2026-05-04 16:00:00', buyer: '李小雨', buyerNumber: '营员号：3025259003' },
  { objectId: '2', updatedAt: '2026-05-04 16:00:00', buyer: '小北' },
]
vi.mock('@/services/camps', () => ({
  selectAllPayOrderByCamp: () => Promise.resolve({ code: '0000', info: '', data: { results, count: 2 } }),
}))

it('tells a leader who has paid, and of two with one name their numbers', async () => {
  const page = mount(CampCoursePayOrder, { props: { role: 'leader', campId: 'camp' } })
  await flushPromises()
  expect(page.findAll('.sent-by .grow').map((name) => name.text())).toEqual(['李小雨营员号：3025259003', '小北'])
})
