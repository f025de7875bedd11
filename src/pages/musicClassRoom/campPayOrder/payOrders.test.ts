// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import CampCoursePayOrder from './CampCoursePayOrder.vue'

const order = (objectId: string, nickName: string, remarkName: string) => ({
  objectId,
  updatedAt: '2026-05-04 16:00:00',
  appUserInfo: { objectId, nickName, mobilePhoneNumber: '13800000002' },
  courseRelation: { studentMember: { remarkName } },
})
const results = [order('1', '阳光妈妈', '李小雨'), order('2', '小北', ''), order('3', '', '')]
vi.mock('@/services/camps', () => ({
  selectAllPayOrderByCamp: () => Promise.resolve({ code: '0000', info: '', data: { results, count: 3 } }),
}))

it('tells a leader who has paid as the camp calls them, whatever their messenger does', async () => {
  const page = mount(CampCoursePayOrder, { props: { role: 'leader', campId: 'camp' } })
  await flushPromises()
  expect(page.findAll('.sent-by .cut').map((name) => name.text())).toEqual(['李小雨', '小北', '138****0002'])
})
