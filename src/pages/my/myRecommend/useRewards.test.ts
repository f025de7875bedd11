import { expect, it, vi } from 'vitest'
import { useRewards } from './useRewards'

const camps = vi.hoisted(() => ({ getAllFormUserByUserId: vi.fn(), getAllOrderByUserIdList: vi.fn() }))
vi.mock('@/services/camps', () => camps)
vi.mock('@/services/currentUser', () => ({ me: () => ({}) }))

it.each([
  ['two lessons for each friend who has paid', { data: 4 }, { data: 3 }, [4, 3, 6]],
  ['dashes without a line', {}, {}, ['-', '-', '-']],
  ['what could be told before the line broke', { data: 4 }, {}, [4, '-', '-']],
])('shows %s', async (_what, invited, brought, shown) => {
  camps.getAllFormUserByUserId.mockResolvedValue(invited)
  camps.getAllOrderByUserIdList.mockResolvedValue(brought)
  const { regNum, paidNum, classHour, load } = useRewards()
  await load()
  expect([regNum.value, paidNum.value, classHour.value]).toEqual(shown)
})
