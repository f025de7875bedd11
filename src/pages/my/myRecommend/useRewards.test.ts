import { expect, it, vi } from 'vitest'
import { useRewards } from './useRewards'

const camps = vi.hoisted(() => ({ getAllFormUserByUserId: vi.fn(), getAllOrderByUserIdList: vi.fn() }))
vi.mock('@/services/camps', () => camps)
vi.mock('@/services/currentUser', () => ({ me: () => ({}) }))

const applied = { data: [{ phone: '1' }, { phone: '' }], sum: 4 }
it.each([
  ['two lessons for each friend who has paid', applied, { sum: 3 }, [4, 3, 6]],
  ['dashes without a line', { sum: 0 }, { sum: 0 }, ['-', '-', '-']],
  ['what could be told before the line broke', applied, { sum: undefined }, [4, '-', '-']],
])('shows %s', async (_what, invited, paid, shown) => {
  camps.getAllFormUserByUserId.mockResolvedValue(invited)
  camps.getAllOrderByUserIdList.mockResolvedValue(paid)
  const { regNum, paidNum, classHour, load } = useRewards()
  await load()
  expect([regNum.value, paidNum.value, classHour.value]).toEqual(shown)
})
